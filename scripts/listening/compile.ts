/*
 * Turns the blocks of the listening texts into the lists that the app is given. Unusable blocks
 * are dropped first, then the rest take their numbers, and one pass from top to bottom fills
 * groups and scenes and prepares the slower materials. Only then does a pool make those, and the
 * lists it fills are sorted. Faults go to `complain` and do not stop the pass, so one run can
 * report many.
 */
import type { CompiledListening } from '../../contract/listening';
import { splitTranslation } from '../content/notation';
import { runPool } from '../pool';
import { drawFilm } from './film/frames';
import { idFor } from './ids';
import { compileMaterial, type Workshop } from './material';
import { type Block, fieldOf, levelOf } from './notation';

/** Which numbers each kind of block takes its id from. */
const idSpaces: Readonly<Record<string, string>> = {
  group: 'group',
  scene: 'scene',
  dialogue: 'media',
  article: 'article',
  video: 'media',
};

/**
 * Dialogues do not use their own cover; they show that of their scene.
 */
const coverOf = ({ kind, key }: Block): string => `/static/listen/covers/${kind}-${key}.png`;

/** A scene belongs to the group above it and has its level, a dialogue to the scene above it. */
export async function compileListening(blocks: Block[], workshop: Workshop): Promise<CompiledListening> {
  const { ids, complain } = workshop;
  const idOf = ({ kind, key }: Block): number => idFor(ids, idSpaces[kind]!, key);
  // Filtered before any number is given, so a refused block takes none.
  const known = usableBlocks(blocks, workshop);
  // Of what is added at once, the uppermost counts as the newest: lists then show it as it is written.
  known.toReversed().forEach(idOf);

  const compiled: CompiledListening = { groups: [], scenes: [], dialogues: [], articles: [], videos: [] };
  // Kept as functions, so that no recording begins before the pass below has seen every block.
  const materials: (() => Promise<unknown>)[] = [];
  for (const block of known) {
    // The last group and scene so far are the ones a block can belong to, so the order of the
    // blocks carries meaning.
    const [group, scene] = [compiled.groups.at(-1), compiled.scenes.at(-1)];
    const field = (name: string): string => fieldOf(block, name, complain);
    const [id, cover] = [idOf(block), coverOf(block)];
    if (block.kind === 'group') {
      compiled.groups.push({ id, cover, name: field('name'), about: field('about'), level: levelOf(block, complain) });
    } else if (block.kind === 'article') {
      // Read here and not inside the function, so complaints about the level come in the order of
      // the text.
      const head = { id, cover, level: levelOf(block, complain) };
      materials.push(async () => compiled.articles.push(await compileMaterial(block, head, workshop)));
    } else if (block.kind === 'video') {
      const [head, topic] = [{ id, cover, level: levelOf(block, complain) }, field('topic')];
      // A copy of the workshop in which recording also films. `drawFilm` runs at once, and so a
      // faulty drawing is reported before any sound is made.
      const filming = { ...workshop, record: workshop.film(drawFilm(block, complain), cover) };
      materials.push(async () => compiled.videos.push({ topic, ...(await compileMaterial(block, head, filming)) }));
    } else if (block.kind === 'scene' && group) {
      // The Japanese stands first in the field, its translation second.
      const [about_jp, about] = splitTranslation(field('about'));
      const texts = { name: field('name'), title: field('title'), about, about_jp };
      compiled.scenes.push({ id, group_id: group.id, cover, level: group.level, ...texts });
    } else if (block.kind === 'dialogue' && scene) {
      // A dialogue has two numbers from the same key: its own among the media, which it shares
      // with videos, and one for its topic.
      const place = { topic_id: idFor(ids, 'topic', block.key), scene_id: scene.id };
      const head = { id, cover: scene.cover, level: scene.level };
      materials.push(async () =>
        compiled.dialogues.push({ ...place, ...(await compileMaterial(block, head, workshop)) }),
      );
    } else {
      // Reached by a scene without a group and a dialogue without a scene; unknown kinds have been
      // dropped before.
      complain(block.place, `this ${block.kind} has nothing above it to belong to`);
    }
  }
  await runPool(materials, async (make) => void (await make()));
  // The lists were filled as each material was finished. Sorting by falling id puts the newest
  // first, whichever was ready first. Groups and scenes keep the order of the text.
  for (const list of [compiled.dialogues, compiled.articles, compiled.videos])
    list.sort((one, other) => other.id - one.id);
  return compiled;
}

function usableBlocks(blocks: Block[], { complain }: Workshop): Block[] {
  const keys = new Set<string>();
  return blocks.filter(({ kind, key, place }) => {
    // Keys are shared by all kinds, so a scene and an article cannot have the same one. `hasOwn`
    // keeps a word such as `constructor` from passing as a kind.
    const fault = !Object.hasOwn(idSpaces, kind) ? `there is no kind "${kind}"` : keys.has(key) && `"${key}" is taken`;
    // A refused block keeps its key too: a later block with that key is refused as well.
    keys.add(key);
    if (fault) complain(place, fault);
    return !fault;
  });
}
