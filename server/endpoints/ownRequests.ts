/*
 * Lists requests as pairs of a path pattern and its fields, filled with the ids from
 * giveBelongings and the shared content from commonGround. One list holds what the owner may do,
 * the other what is closed to the owner too. Nothing is sent from here: the pairs have the form
 * that spelledOut takes in attempts.ts, and attempt there undoes each request. That is why entries
 * that delete something can stand beside others that need the same row.
 */
import { aftersaleReasons } from '../../contract/shop';
import { aNote, aQuestion } from '../community/testing';
import type { Belongings, CommonGround } from './belongings';
import type { Fields } from './routeTable';

/** For tests: requests that only the owner of these belongings may make, each valid when the owner does. */
export function ownRequests(own: Belongings, ground: CommonGround): [paths: string, fields: Fields][] {
  // These items are exam questions, one for each of four sections. They have nothing to do with
  // the items fields in the list, which hold the states of words.
  const { word, token, classicBook, speedBook, items } = ground;
  // Differs from the token under which the belongings were made, so requests that create something
  // do not go out under one already used. Entries that must meet an existing preparation send
  // token itself, or token with the ending that the warm-up had.
  const newToken = `${token}-new`;
  // The learner's private workbook. Entries about the catalogue's books, the finished one or the
  // public one set workbook_id themselves.
  const book = { workbook_id: own.book };
  // The token here is the one that study prepared its exercise with. The entry for the private
  // workbook puts newToken over it, which works because group is spread first.
  const group = { entry_ids: [word], client_token: newToken, preparation_token: token };
  // The word is a parameter because it has to suit the book: the speed task belongs to speedBook
  // and gets speedWord, while the learner's own book was made with word.
  const speedItems = (entry_id: number) => [{ entry_id, mark_type: 'simple', is_star: 0, familiarity: 3 }];
  // One body for all five paths of changeOfBook. word is already in both books it is sent for,
  // speedWord was not put into either, and is_public 0 is a real change for the public one.
  const bookChange = { entry_id: word, entry_ids: [ground.speedWord], words: ['生词'], is_public: 0 };
  const changeOfBook = '/workbook/{addEntries,removeEntry,setVisibility,deleteCustom,submitMissingWords}';
  // The question has to fit the session. vocab suits the full papers, which were opened through
  // that section's item; the grammar and cloze subjects are given their own.
  const inPaper = (session_id: number, question_item_id = items.vocab) => ({ session_id, question_item_id });
  // Sent together with the id of the saved address, so addressSave names an existing row, whereas
  // the call in orders named none.
  const address = { name: '收件人', phone: '13800000000', region: '上海市', detail: '南京路100号' };
  // Filler around avatar. Anybody may save a profile, and it is the path of the learner's own
  // upload that makes this request the owner's alone. The same holds for other entries that carry
  // picturePath, such as a new note or comment.
  const profile = { nickname: '学友', bio: '', learning_goal: '', gender: 0, birthday: '' };

  // Braces must close a pattern, as spelledOut looks for them at its end only, and a path without
  // an endpoint throws there. The choices may be empty: '/shop/orders/id/:id{,/confirm-receipt}'
  // gives the order's own path and the one with /confirm-receipt. Paths that share an entry get
  // the same fields, so it carries what any of them needs, such as both id and ids for a single
  // and a batch call.
  return [
    ['/user/kickDevice', { id: own.device }],
    ['/user/profile', { ...profile, avatar: own.picturePath }],
    ['/notification/{read,delete}', { id: own.message, ids: [own.message] }],
    ['/support/send', { content: '', request_id: newToken, attachment_ids: [own.pictureId] }],

    ['/search/historyDelete', { id: own.lookUp }],
    ['/favorite/{folderEntries,removeFromFolder}', { folder_id: own.folder, entry_ids: String(word) }],
    ['/favorite/setFolders', { entry_id: word, folder_ids: String(own.folder) }],
    ['/comment/create', { entry_id: word, content: '看图', images: own.picturePath }],
    ['/comment/delete', { comment_id: own.comment }],
    ['/pronunciation/create', { entry_id: word, attachment_id: own.takeId, audio_path: own.takePath }],
    ['/pronunciation/delete', { ugc_id: own.recording }],
    ['/article/commentDelete', { comment_id: own.articleComment }],

    ['/dict/entries/id/:id', { ...book, id: word }],
    ['/dict_entry/contentRevision', { ...book, entry_id: word }],
    ['/workbook/{current,todayPlan,entries,join,myQuit,walkmanSessionCreate,challengeSessionStatus}', book],
    ['/workbook/{questQuestions,challengeSelectPreview,speedSessionGroup}', { ...book, stage_no: 1, group_no: 1 }],
    ['/workbook/challengeSelectSubmit', { ...book, stage_no: 1, selected_entry_ids: [word] }],
    ['/workbook/todaySelectionSave', { ...book, excluded_entry_ids: [word] }],
    ['/workbook/restartCompleted', { workbook_id: own.finishedBook, client_token: newToken }],
    ['/workbook/create', { title: '抄本', cover_image: own.picturePath, source_workbook_ids: [own.book] }],
    ['/workbook/addEntries', { workbook_id: own.publicBook, source_workbook_ids: [own.book] }],
    [changeOfBook, { ...book, ...bookChange }],
    [changeOfBook, { workbook_id: own.publicBook, ...bookChange }],

    ['/workbook/learningTask{Create,Prepare,Warmup}', { ...book, mode: 'classic', client_token: newToken }],
    [
      '/workbook/learningTaskPrepare',
      {
        workbook_id: classicBook,
        client_token: `${token}-ahead`,
        candidate_prepare_id: own.warmUp,
        candidate_token: own.candidateToken,
      },
    ],
    ['/workbook/learningTaskState', { task_id: own.task }],
    ['/workbook/learningTaskPreparation{State,Cancel}', { prepare_id: own.preparation, attempt_no: 1 }],
    ['/workbook/learningTaskPrepareClassicGroup', { prepare_id: own.warmUp, ordered_entry_ids: ground.firstWords }],
    ['/workbook/classicPractice{Prepare,Preview,Create}', { ...group, workbook_id: classicBook, task_id: own.task }],
    ['/workbook/classicPractice{Prepare,Preview,Create}', { ...group, ...book, preparation_token: newToken }],
    [
      '/workbook/classicPractice{State,ContentRevision,CardViewed,Answer,RemediationPrepare,Exit}',
      {
        session_id: own.exercise,
        entry_id: word,
        question_id: 1,
        question_content_revision: own.questionRevision,
        user_answer: 'A',
      },
    ],
    [
      '/workbook/speedSession{Create,Submit}',
      { workbook_id: speedBook, task_id: own.speedTask, items: speedItems(ground.speedWord), client_token: newToken },
    ],
    ['/workbook/speedSession{Create,Submit}', { ...book, items: speedItems(word), client_token: newToken }],
    ['/workbook/batchSaveEntryState', { ...book, items: speedItems(word) }],
    [
      '/workbook/batchSaveEntryState',
      {
        ...book,
        training_kind: 'dictation',
        client_token: newToken,
        items: [{ entry_id: word, mark_type: 'unknown', familiarity: 0 }],
      },
    ],
    ['/workbook/handwritingKanaSubmit', { entry_id: word, attachment_id: own.pictureId, session_id: own.handwriting }],
    ['/wrong/book/{resolve,batchDelete}', { id: own.wrongWord, ids: [own.wrongWord] }],

    [
      '/practice/{sessionOngoing,sessionQuestions,sessionContentRevision,sessionState,submit,favoriteAdd}',
      inPaper(own.runningPaper),
    ],
    ['/practice/{answerSubmitV2,jumpQuestion,markToggle}', { ...inPaper(own.runningPaper), is_marked: 1 }],
    ['/practice/{scoreDetail,questionExplanation,redoWrongCreate}', inPaper(own.endedPaper)],
    ['/practice/subjectVocabAnswer', inPaper(own.vocabSubject)],
    ['/practice/subjectGrammarAnswer', inPaper(own.grammarSubject, items.grammar)],
    ['/practice/subjectClozeAnswer', inPaper(own.clozeSubject, items.cloze)],
    ['/practice/reviewListeningMaterial', inPaper(own.endedPaper, items.listening)],
    ['/practice/favoriteRemove', { id: own.keptQuestion, ids: [own.keptQuestion] }],
    ['/wrong/book/{collect,uncollect}', { answer_id: own.answer }],
    [
      '/wrong/book/{questionAttempts,addToStrong,batchDelete}',
      { id: own.wrongQuestion, wrong_id: own.wrongQuestion, ids: [own.wrongQuestion] },
    ],

    ['/shop/{addressSave,addressDelete}', { ...address, id: own.address }],
    ['/shop/orders/id/:id{,/confirm-receipt}', { id: own.shippedOrder }],
    ['/shop/orders/id/:id/cancel', { id: own.paidOrder }],
    ['/shop/{remindship,changeaddress}', { order_id: own.paidOrder, address_id: own.address }],
    ['/shop/{comment,deleteorder}', { order_id: own.deliveredOrder, rating: 5, images: own.picturePath }],
    ['/aftersale/apply', { order_id: own.deliveredOrder, type: 'refund', reason: aftersaleReasons[0] }],
    ['/aftersale/cancel', { id: own.aftersale }],

    ['/note/create', aNote({ media_urls: [own.picturePath] })],
    ['/note/{detail,update,delete}', aNote({ id: own.note, media_urls: [own.picturePath] })],
    ['/note/{update,delete}', aNote({ id: own.publicNote })],
    ['/note_community/commentDelete', { id: own.noteComment }],
    ['/qa/questionCreate', aQuestion({ images: JSON.stringify([own.picturePath]) })],
    ['/pk/{matchStatus,matchCancel}', { match_id: own.match }],
    ['/pk/battle{State,Answer,Skip}', { battle_id: own.battle, selected_option: 'A' }],
    ['/pk/battleResult', { battle_id: own.endedBattle }],
    ['/team/{detail,taskToday,progressAdd,join,leave}', { team_id: own.team, delta_words: 1 }],
  ];
}

/** What is private cannot be collected or be talked about, not even by its owner. */
export const hiddenRequests = ({ note, book }: Belongings): [paths: string, fields: Fields][] => [
  ['/workbook/collectionSet', { workbook_id: book, collected: 1 }],
  [
    '/note_community/{detail,toggleLike,toggleFavorite,commentList,commentCreate}',
    { id: note, community_note_id: note, content: '评论' },
  ],
];
