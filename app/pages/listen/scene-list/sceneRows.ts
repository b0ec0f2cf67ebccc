import { isListenLevel } from '../../../../contract/listening';
import type {
  CollectedTopicRow,
  SceneCollectionHead,
  SceneGroupRow,
  SceneRow,
} from '../../../../contract/listeningAnswers';
import { failureFields } from '../../../api/request/failure';
import { FALLBACK_THUMB, minutesFor, sentenceCountIn } from '../../../utils/listen/catalogue/levels';
import { type FieldsOf, recordOf, textIn, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { textOf } from '../../../utils/text/textOf';

const GROUP_THUMB = '/static/images/japan-scene.png';

export interface ListenSceneGroup {
  id: number;
  name: string;
  /** Of its scenes. */
  count: number;
  thumb: string;
  /** Empty for a group of no level. */
  difficulty: string;
}

export interface ListenSceneCollectionHead extends ListenSceneGroup {
  description: string;
  sentenceCount: number;
  minutes: number;
}

/** A scene of the flat list, or a dialogue of a collection. */
export interface ListenSceneCard {
  id: number;
  sceneId: number;
  mediaId: number;
  locked: boolean;
  titleJp: string;
  descJp: string;
  name: string;
  diff: string;
  diffLabelCn: string;
  count: number;
  mins: number;
  thumb: string;
  /** The star of its scene. */
  collected: boolean;
}

export const isCanonicalUint32Id = (value: unknown): boolean =>
  /^(0|[1-9]\d{0,9})$/.test(textOf(value)) && Number(value) <= 0xffff_ffff;

type GroupFields = FieldsOf<SceneGroupRow | SceneCollectionHead>;

/** By the names that a card had before. */
type CardFields = FieldsOf<
  SceneRow | CollectedTopicRow,
  'locked' | 'title' | 'title_cn' | 'description' | 'difficulty' | 'sentence_count' | 'cover'
>;

function countIn(record: GroupFields, name: 'count' | 'sentence_count' | 'minutes', fault: string): number {
  const count = Number(record[name]);
  if (!Number.isInteger(count) || count < 0) throw new Error(fault);
  return count;
}

/** Throws for a row that cannot be shown: half a catalogue would pass for the whole. */
function readGroup(row: GroupFields): ListenSceneGroup {
  const name = wordIn(row, 'name');
  if (!isCanonicalUint32Id(row.id) || !name) throw new Error('invalid_scene_group');
  return {
    id: Number(row.id),
    name,
    count: countIn(row, 'count', 'invalid_scene_group'),
    thumb: textIn(row, 'thumb') || GROUP_THUMB,
    difficulty: isListenLevel(row.difficulty) ? row.difficulty : '',
  };
}

/** Group 0 holds the scenes that are in no other, and is shown only when there are some. */
export const readGroups = (list: unknown[]): ListenSceneGroup[] =>
  list.map((row) => readGroup(recordOf<SceneGroupRow>(row))).filter(({ id, count }) => id !== 0 || count > 0);

export function readCollectionHead(value: unknown, groupId: number): ListenSceneCollectionHead {
  const head = recordOf<SceneCollectionHead>(value);
  const group = readGroup(head);
  if (group.id !== groupId) throw new Error('invalid_scene_group_response');
  return {
    ...group,
    description: textIn(head, 'description') || '在真实场景中练习日语表达',
    sentenceCount: countIn(head, 'sentence_count', 'invalid_collection_totals'),
    minutes: countIn(head, 'minutes', 'invalid_collection_totals'),
  };
}

export function readSceneCard(value: unknown, inCollection: boolean): ListenSceneCard {
  const row = recordOf<CardFields>(value);
  const id = positiveId(row.id);
  const sceneId = inCollection ? positiveId(row.scene_id) : id;
  if (inCollection && !(id && sceneId)) throw new Error('invalid_collection_topic');
  const count = sentenceCountIn(row);
  return {
    id,
    sceneId,
    mediaId: positiveId(row.media_id),
    locked: Boolean(row.locked),
    titleJp: textIn(row, 'title_jp', 'title', 'name'),
    descJp: textIn(row, 'desc_jp', 'description'),
    name: textIn(row, 'scene_name', 'name', 'title_cn'),
    diff: textIn(row, 'diff', 'difficulty') || 'easy',
    diffLabelCn: textIn(row, 'diff_label_cn'),
    count,
    mins: Number(row.minutes) || minutesFor(count),
    thumb: textIn(row, 'thumb', 'cover') || FALLBACK_THUMB,
    collected: Boolean(row[inCollection ? 'scene_collected' : 'collected']),
  };
}

/** Whether a failure means that this server has no groups, and only the flat list of scenes. */
export function isSceneGroupsUnsupported(failure: unknown): boolean {
  const { statusCode, data } = failureFields(failure);
  const body = typeof data === 'object' && data !== null ? data : failure;
  const text = textIn(failureFields(body), 'msg', 'message');
  return (
    statusCode === 404 ||
    text === 'scene_groups_not_supported' ||
    /(method not exists|方法不存在).*sceneGroups\b/i.test(text)
  );
}
