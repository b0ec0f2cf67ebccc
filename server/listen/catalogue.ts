/*
 * Holds the listening content in maps by id and looks it up by kind. A call of replace swaps in a
 * newly built index, and the lookups read whichever index is current. Until the first replace they
 * see empty maps.
 */
import type {
  CompiledListening,
  ListenDialogue,
  ListenGroup,
  ListenMaterial,
  ListenScene,
  ListenVideo,
} from '../../contract/listening';
import { Refusal } from '../http/refusal';

type ListenMedia = ListenDialogue | ListenVideo;

/**
 * The presence of the key decides, so a video with an empty topic is still a video, and no other
 * kind of material may gain that field.
 */
export const isVideo = (material: ListenMaterial): material is ListenVideo => 'topic' in material;

/** What each kind of id names. Dialogues have two: that of their media, and that of their topic. */
interface Kinds {
  group: ListenGroup;
  scene: ListenScene;
  topic: ListenDialogue;
  media: ListenMedia;
  article: ListenMaterial;
}

export type ListenKind = keyof Kinds;

const unknownTexts = {
  group: '该场景分类不存在或已下架',
  scene: '该场景不存在或已下架',
  topic: '该对话不存在或已下架',
  media: '该内容不存在或已下架',
  article: '该文章不存在或已下架',
} as const satisfies Record<ListenKind, string>;

const byId = <Thing extends { id: number }>(things: Thing[]) => new Map(things.map((thing) => [thing.id, thing]));

/**
 * Dialogues and videos share the media map, so their ids must not overlap: with equal ids the
 * later entry, the video, would hide the dialogue.
 */
const indexOf = ({ groups, scenes, dialogues, articles, videos }: CompiledListening) => ({
  group: byId(groups),
  scene: byId(scenes),
  topic: new Map(dialogues.map((dialogue) => [dialogue.topic_id, dialogue])),
  media: byId<ListenMedia>([...dialogues, ...videos]),
  article: byId(articles),
});

/** All there is to listen to. It is the same for everybody and small, so it stays in memory. */
export class ListenCatalogue {
  #things: { [Kind in ListenKind]: Map<number, Kinds[Kind]> } = indexOf({
    groups: [],
    scenes: [],
    dialogues: [],
    articles: [],
    videos: [],
  });

  replace(content: CompiledListening): void {
    // The index is complete before it is assigned, so a failure while building leaves the old one
    // in use.
    this.#things = indexOf(content);
  }

  all<Kind extends ListenKind>(kind: Kind): Kinds[Kind][] {
    return [...this.#things[kind].values()];
  }

  find<Kind extends ListenKind>(kind: Kind, id: number): Kinds[Kind] | undefined {
    return this.#things[kind].get(id);
  }

  require<Kind extends ListenKind>(kind: Kind, id: number, refusal: string = unknownTexts[kind]): Kinds[Kind] {
    const thing = this.find(kind, id);
    if (!thing) throw new Refusal(refusal);
    return thing;
  }

  scenesOf({ id }: ListenGroup): ListenScene[] {
    return this.all('scene').filter(({ group_id }) => group_id === id);
  }

  /**
   * Goes through topic and not media, since the media map holds videos as well.
   */
  dialoguesOf({ id }: ListenScene): ListenDialogue[] {
    return this.all('topic').filter(({ scene_id }) => scene_id === id);
  }
}
