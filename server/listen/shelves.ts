/*
 * Builds the lists of groups, scenes, dialogues, articles and videos from the catalogue, and marks
 * in them what the learner has starred. The methods read the learner's stars once, put the
 * material in order, filter it by tab, level or keyword where the list has such a filter, and
 * shape the rows. Articles and videos are also cut into pages. Nothing is written here, and the
 * order asked for goes back with the list.
 */
import { sum } from '../../contract/arithmetic';
import {
  type ListenDialogue,
  type ListenLevel,
  listenLevelLabels,
  type ListenMaterial,
  type ListenScene,
} from '../../contract/listening';
import type {
  ListenArticleRow,
  ListenOrder,
  ListenVideoRow,
  MaterialPage,
  OrderedList,
  SceneCollection,
  SceneGroupRow,
  SceneRow,
  SceneTopicRow,
  SceneTopics,
} from '../../contract/listeningAnswers';
import type { Slice } from '../http/paging';
import { isVideo, type ListenCatalogue } from './catalogue';
import { filmFields } from './details';
import type { HeatKind, ListenHistory } from './history';
import type { ListenStars } from './stars';

interface SceneQuery {
  diff: 'all' | 'collected' | ListenLevel;
  order: ListenOrder;
  keyword: string;
}

interface LevelQuery {
  level: 'all' | ListenLevel;
  order: ListenOrder;
}

/**
 * Minutes are rounded up once, after adding. Two pieces of 70,000 ms make 140,000 ms and so 3
 * minutes, while rounding each first would give 4.
 */
const sizeOf = (materials: ListenMaterial[]) => ({
  count: sum(materials.map(({ lines }) => lines.length)),
  minutes: Math.ceil(sum(materials.map(({ duration_ms }) => duration_ms)) / 60_000),
});

const levelFields = (level: ListenLevel) => ({ diff: level, diff_label_cn: listenLevelLabels[level] });

/**
 * A blank keyword is trimmed to an empty string, which every name includes, so no search means no
 * filtering. One matching name is enough.
 */
const holds = (keyword: string, ...names: string[]): boolean =>
  names.some((name) => name.toLowerCase().includes(keyword.trim().toLowerCase()));

/**
 * The collected tab looks at the star alone and ignores the level; the other tabs ignore the star.
 */
const fitsTab = (diff: SceneQuery['diff'], level: ListenLevel, isStarred: boolean): boolean =>
  diff === 'collected' ? isStarred : diff === 'all' || diff === level;

/** The lists of what there is, as one learner sees them. */
export class ListenShelves {
  constructor(
    private readonly catalogue: ListenCatalogue,
    private readonly stars: ListenStars,
    private readonly history: ListenHistory,
  ) {}

  groups(userId: number, { diff, order, keyword }: SceneQuery): OrderedList<SceneGroupRow> {
    const starred = this.stars.of(userId, 'scene');
    // An empty array drops the group and a plain object is kept as a row, so flatMap filters and
    // maps in one pass.
    const list = this.#ordered('group', this.catalogue.all('group'), order).flatMap((group) => {
      const { id, name, about, cover, level } = group;
      const scenes = this.catalogue.scenesOf(group);
      // Groups cannot be starred themselves. One counts as collected as soon as one of its scenes
      // is starred.
      const hasStar = scenes.some((scene) => starred.has(scene.id));
      const isFound = holds(keyword, name) || scenes.some((scene) => this.#isFound(keyword, scene));
      if (!isFound || !fitsTab(diff, level, hasStar)) return [];
      // The count covers all scenes of the group, also those that the keyword did not match.
      return { id, name, description: about, thumb: cover, difficulty: level, count: scenes.length };
    });
    return { list, order };
  }

  /** The dialogues of a group. Its head tells the size of the whole, whatever is sought. */
  collection(userId: number, groupId: number, { diff, order, keyword }: SceneQuery): SceneCollection {
    const group = this.catalogue.require('group', groupId);
    const scenes = this.catalogue.scenesOf(group);
    const dialogues = scenes.flatMap((scene) => this.catalogue.dialoguesOf(scene));
    // The two sets serve different ends: a scene's star decides the collected tab and
    // scene_collected, a topic's star fills the row's own collected field.
    const [starredScenes, starredTopics] = [this.stars.of(userId, 'scene'), this.stars.of(userId, 'topic')];
    const list = this.#ordered('media', dialogues, order).flatMap((dialogue) => {
      // The dialogues of all scenes were joined and reordered, so each one has to look up its
      // scene again.
      const scene = this.catalogue.require('scene', dialogue.scene_id);
      const isStarred = starredScenes.has(scene.id);
      // The name of the group is searched too, so a keyword that matches it lets every dialogue of
      // the group through.
      const isFound = holds(keyword, group.name, scene.name, scene.title, dialogue.title);
      if (!isFound || !fitsTab(diff, dialogue.level, isStarred)) return [];
      return { ...topicRow(dialogue, starredTopics), scene_name: scene.name, scene_collected: isStarred };
    });
    // Measured on all dialogues and not on the filtered list, so the head stays the same while the
    // learner searches.
    const { count: sentence_count, minutes } = sizeOf(dialogues);
    const { id, name, about: description, cover: thumb } = group;
    return { group: { id, name, description, thumb, count: scenes.length, sentence_count, minutes }, list, order };
  }

  scenes(userId: number, { diff, order, keyword }: SceneQuery): OrderedList<SceneRow> {
    const starred = this.stars.of(userId, 'scene');
    const list = this.#ordered('scene', this.catalogue.all('scene'), order)
      .filter((scene) => fitsTab(diff, scene.level, starred.has(scene.id)) && this.#isFound(keyword, scene))
      .map((scene) => this.#sceneRow(scene, starred));
    return { list, order };
  }

  topics(userId: number, sceneId: number, order: ListenOrder): SceneTopics {
    const scene = this.catalogue.require('scene', sceneId);
    const starred = this.stars.of(userId, 'topic');
    return {
      scene: this.#sceneRow(scene, this.stars.of(userId, 'scene')),
      list: this.#ordered('media', this.catalogue.dialoguesOf(scene), order).map((one) => topicRow(one, starred)),
      order,
    };
  }

  articles(userId: number, query: LevelQuery, slice: Slice): MaterialPage<ListenArticleRow> {
    const starred = this.stars.of(userId, 'article');
    return this.#page('article', this.catalogue.all('article'), query, slice, ({ id, cover }) => ({
      thumb: cover,
      fav: starred.has(id),
    }));
  }

  videos(userId: number, query: LevelQuery, slice: Slice): MaterialPage<ListenVideoRow> {
    const starred = this.stars.of(userId, 'media');
    // Media also holds dialogues. They are taken out before paging, as otherwise they would count
    // in the total and use up places on a page.
    return this.#page('media', this.catalogue.all('media').filter(isVideo), query, slice, (video) => ({
      ...filmFields(video),
      collected: starred.has(video.id),
    }));
  }

  /**
   * Filters by level, then orders, then cuts, so a page is a piece of the whole ordered list. The
   * total counts what passed the level before the cut: with 8 materials, offset 6 and limit 3, the
   * page has 2 rows and the total is 8. The fields from more are spread last and win over the
   * common ones of the same name.
   */
  #page<Material extends ListenMaterial, More>(
    kind: HeatKind,
    materials: Material[],
    { level, order }: LevelQuery,
    { limit, offset }: Slice,
    more: (material: Material) => More,
  ) {
    const all = materials.filter((material) => level === 'all' || material.level === level);
    const list = this.#ordered(kind, all, order)
      .slice(offset, offset + limit)
      .map((one) => ({
        id: one.id,
        title: one.title,
        desc: one.about,
        level: one.level,
        ...sizeOf([one]),
        ...more(one),
      }));
    return { list, total: all.length, order };
  }

  /**
   * For hot, most learners come first and equal ones go by higher id. With any other order the
   * heat is not read, all count as 0 and the id alone decides. Ids 1, 2 and 3 with 5, 0 and 5
   * learners give 3, 1, 2 when hot, else 3, 2, 1. A new array is returned, so the one passed in
   * keeps its order.
   */
  #ordered<Thing extends { id: number }>(kind: HeatKind, things: Thing[], order: ListenOrder): Thing[] {
    const heat = order === 'hot' ? this.history.heat(kind) : undefined;
    const learners = ({ id }: Thing): number => heat?.get(id) ?? 0;
    return things.toSorted((one, other) => learners(other) - learners(one) || other.id - one.id);
  }

  /**
   * A scene is also found by the title of any of its dialogues.
   */
  #isFound(keyword: string, scene: ListenScene): boolean {
    return holds(keyword, scene.name, scene.title, ...this.catalogue.dialoguesOf(scene).map(({ title }) => title));
  }

  #sceneRow(scene: ListenScene, starred: Set<number>): SceneRow {
    return {
      id: scene.id,
      name: scene.name,
      title_jp: scene.title,
      desc_jp: scene.about_jp,
      desc_cn: scene.about,
      thumb: scene.cover,
      ...levelFields(scene.level),
      ...sizeOf(this.catalogue.dialoguesOf(scene)),
      collected: starred.has(scene.id),
    };
  }
}

/**
 * The row goes by the topic's id, and the dialogue's own id is in media_id. The set passed in must
 * therefore hold starred topics, not scenes or media.
 */
const topicRow = (dialogue: ListenDialogue, starred: Set<number>): SceneTopicRow => ({
  id: dialogue.topic_id,
  scene_id: dialogue.scene_id,
  media_id: dialogue.id,
  title_jp: dialogue.title,
  desc_cn: dialogue.about,
  thumb: dialogue.cover,
  ...levelFields(dialogue.level),
  ...sizeOf([dialogue]),
  collected: starred.has(dialogue.topic_id),
});
