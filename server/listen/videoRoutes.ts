/*
 * Registers the routes for the kept A/B stretch, for recordings and for looking up a tapped word.
 * The stretch is only passed on with the learner's id. The tapped word takes the longest way: its
 * material is found first, then its meaning in the dictionary, and from that either the full entry
 * or a plain "missing" is answered.
 */
import { Type } from 'typebox';
import { isHiragana } from '../../contract/japanese/kana';
import type { ListenRecordingRow, TappedWordAnswer } from '../../contract/listeningAnswers';
import { entryDetail } from '../dictionary/entryDetail';
import { Refusal } from '../http/refusal';
import type { Routes } from '../http/routes';
import { INVALID_STRETCH } from './abSettings';
import { meaningOf } from './tappedWord';
import { AnyId } from '../http/ids';

const OfMedia = Type.Object({ media_id: AnyId });
const Stretch = Type.Object({ media_id: AnyId, a_ms: Type.Integer(), b_ms: Type.Integer() });
/**
 * The ids of video and article default to 0 and the line may be left out, so a word can be looked
 * up without any material.
 */
const Tapped = Type.Object({
  word: Type.String({ maxLength: 200 }),
  kana: Type.String({ maxLength: 200, default: '' }),
  video_id: Type.Integer({ default: 0 }),
  article_id: Type.Integer({ default: 0 }),
  sentence_id: Type.Optional(AnyId),
});

const holdsLetters = (text: string): boolean => /\p{Letter}/u.test(text);

/** What only the video page and the A/B page ask for. */
export const videoRoutes: Routes = (
  api,
  { dictionary, favorites, listen: { abSettings, catalogue }, waitingWords },
) => {
  api.get('/listen/abSetting', { schema: { querystring: OfMedia } }, async ({ learner, query }) =>
    abSettings.of(learner.id, query.media_id),
  );

  api.post(
    '/listen/abSetting',
    { config: { invalidText: INVALID_STRETCH }, schema: { body: Stretch } },
    async ({ learner, body }) => abSettings.save(learner.id, body.media_id, body),
  );

  // Takes stay on the phone: the server has none to list or to delete.
  api.get(
    '/listen/recordings',
    { schema: { querystring: OfMedia } },
    async (): Promise<{ list: ListenRecordingRow[] }> => ({
      list: [],
    }),
  );

  api.post('/listen/deleteRecording', async () => {
    throw new Refusal('该录音不存在或已删除');
  });

  api.post(
    '/search/listenWord',
    { config: { guests: true }, schema: { body: Tapped } },
    async ({ learner, body }): Promise<TappedWordAnswer> => {
      const tapped = { word: body.word.trim(), kana: body.kana.trim(), lineId: body.sentence_id };
      // The video comes first, and the article is sought only if there is none. With neither, the
      // word is matched against the dictionary alone.
      const material = catalogue.find('media', body.video_id) ?? catalogue.find('article', body.article_id);
      const { found, isOfLine } = meaningOf(dictionary, material, tapped);
      if (!found) {
        // Noted are only words that really stand in the line, so nobody can fill the list with
        // made-up ones. Punctuation has no letter and is left out, as is pure hiragana, which a
        // line may rightly hold without an entry.
        if (isOfLine && holdsLetters(tapped.word) && !isHiragana(tapped.word)) waitingWords.note(tapped.word);
        // A word without an entry is an ordinary answer with id 0, not a refusal.
        return { status: 'missing', entry_id: 0 };
      }
      const { entry, part } = found;
      const detail = entryDetail(entry, part.id, favorites.foldersOf(learner.id, entry.id).length > 0);
      return { status: 'ready', entry_id: entry.id, detail };
    },
  );
};
