/*
 * Brings a learner's own note and a community note into one shape, so that pages need not tell the
 * two records apart. Texts fall back from field to field, and the type of a note follows from what
 * the reader returns.
 */
import type { CommunityNoteRecord, NoteRecord } from '../../../contract/community';
import { mediaUrl } from '../pictures/mediaUrl';
import { type FieldsOf, isSet, nonNegativeSafeInt, recordOf, textIn, textsOf } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { dayText, postAge, unixSeconds } from '../time/timeText';
import { readAuthor } from './posts';

/** A note as its pages show it, whether it is the learner's own or the community's. */
export type Note = ReturnType<typeof readNote>;

export function readNote(record: FieldsOf<NoteRecord | CommunityNoteRecord, 'headword' | 'pos'>) {
  // The order of the tags matters: the first becomes the label, the second the level. Without a
  // first tag the label is the part of speech, and failing that 笔记.
  const tags = textsOf(record.tags);
  const created = unixSeconds(record.createtime);
  // Counts lie under stats and the learner's own marks under me, apart from the flat fields of the
  // note.
  const [stats, me] = [
    recordOf<CommunityNoteRecord['stats']>(record.stats),
    recordOf<CommunityNoteRecord['me']>(record.me),
  ];
  return {
    id: positiveId(record.id),
    title: textIn(record, 'title', 'headword'),
    preview: textIn(record, 'content_preview'),
    content: textIn(record, 'content', 'content_preview'),
    images: textsOf(record.media_urls).map(mediaUrl),
    tags,
    tag: tags[0] || textIn(record, 'pos') || '笔记',
    level: tags[1] ?? '',
    time: postAge(created, 'note'),
    date: dayText(created),
    isPublic: isSet(record, 'is_public'),
    communityId: positiveId(record.community_note_id),
    author: readAuthor(record.author),
    likes: nonNegativeSafeInt(stats.like_count),
    saves: nonNegativeSafeInt(stats.favorite_count),
    comments: nonNegativeSafeInt(stats.comment_count),
    liked: isSet(me, 'liked'),
    favorited: isSet(me, 'favorited'),
  };
}

/**
 * Stands first among the filters, and is exported so that code can compare with it without
 * repeating the text.
 */
export const ALL_NOTES = '全部';
export const noteFilters = [ALL_NOTES, '单词', '语法', '例句'];
