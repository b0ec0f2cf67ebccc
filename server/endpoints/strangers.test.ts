/*
 * Checks from three sides that one learner can't reach what belongs to another. The first test
 * sends requests with the owner's ids and again with ids of nothing, and compares the outcomes.
 * The second puts the owner's ids into the id fields of the endpoints and looks for secrets in the
 * answers and for changes to the owner's rows. The third compares what a newcomer reads before and
 * after the owner has done something. The lists of names and paths hold the exceptions, so a new
 * endpoint is checked unless it is entered there.
 */
import { expect, it, vi } from 'vitest';
import { install } from './attempts';
import { type Belongings, giveBelongings } from './belongings';
import type { Change } from './changeLog';
import { hiddenRequests, ownRequests } from './ownRequests';
import { type Fields, plausibleFields } from './routeTable';

// The limit would turn the stranger away before any handler is reached.
vi.mock('../http/publishing', () => ({ limitPublishing: () => {} }));

/**
 * Trimmed first, as the line break at the start of a list would otherwise give an empty name.
 */
const namesIn = (text: string): string[] => text.trim().split(/\s+/);

/** Fields that can name a record or a file. */
const NAMING = /(^|_)(ids?|urls?|images?|path|avatar)$/;

/** Those that name only what is everybody's, or what is looked for among the caller's own alone. All others need a row in `ownRequests`. */
const NAMES_NOTHING_PRIVATE = namesIn(`
  entry_id entry_ids entry_pos_id ordered_entry_ids selected_entry_ids excluded_entry_ids chapter_id question_id
  paper_id exam_type_id question_item_id item_id item_ids frame_id tag_id
  group_id scene_id topic_id media_id article_id video_id sentence_id content_id
  option_list_id request_id challenge_id up_to_id focus_id parent_id reply_to_user_id target_id
  /article/detail:id /article/togglelike:id /article/togglefavorite:id /article/comments:id /article/comment:id
  /comment/replies:comment_id /comment/toggleLike:comment_id /pronunciation/toggleLike:ugc_id
  /qa/questionDetail:id /qa/questionToggleLike:id /qa/answerToggleLike:id /qa/questionToggleFavorite:id
  /listen/videoDetail:id /listen/articleDetail:id /listen/articleVocab:id
  /dict/entries/id/:id:id /shop/items/id/:id:id /avatar_frame/equip:id`);

/** Answers to what was published, which its writer's counts and points may follow. */
const REACTIONS = namesIn(`
  /comment/toggleLike /pronunciation/toggleLike /note_community/toggleLike /note_community/toggleFavorite /note_community/commentCreate
  /workbook/join`);

/** They show what others publish or buy, or, the last two, another thing each time. */
const SHARED_LISTS = namesIn(`
  /leaderboard/board /leaderboard/preview /workbook/index /note_community/feed /article/detail /article/comments
  /shop/items /workbook/questQuestions /banner/list`);

/**
 * Written into the owner's belongings and searched for in answers. The stranger's belongings carry
 * another text, so their own records don't count as a leak.
 */
const SECRET = '甲某私密';

/**
 * Has to stay clear of the ids the test database hands out, and be long enough to be recognised
 * when it is replaced in an answer.
 */
const NO_ID = 987_654;
const NO_FILE = '/uploads/20261201/nobody.png';

/**
 * Numbers become `NO_ID` and upload paths `NO_FILE`. Other texts stay as they are, so a field made
 * from one of them alone does not count as differing.
 */
const nobodysLike = (belongings: Belongings): Belongings =>
  Object.fromEntries(
    Object.entries(belongings).map(([name, value]) => [
      name,
      typeof value === 'number' ? NO_ID : value.replace(/^\/uploads\/.*/, NO_FILE),
    ]),
  ) as Belongings;

/**
 * Compares as JSON, so that lists are equal by content. Only the names in `one` are looked at; one
 * that stands in `other` alone is not reported.
 */
const differingFields = (one: Fields, other: Fields): string[] =>
  Object.keys(one).filter((name) => JSON.stringify(one[name]) !== JSON.stringify(other[name]));

it('treats what belongs to another learner as it treats what does not exist', async () => {
  const { house, learner, endpoints, attempt, spelledOut, ground } = await install();
  const [owner, stranger, newcomer] = [learner(), learner(), learner()];
  const theirs = await giveBelongings(house, owner, SECRET);
  const mine = await giveBelongings(house, stranger, '乙某私密');
  // Both have sent the same tokens, and neither has got a record of the other.
  for (const [name, id] of Object.entries(mine))
    if (typeof id === 'number') expect(theirs).not.toHaveProperty(name, id);

  // The three lists made with this are paired by position, so the order of the requests must not
  // depend on the belongings.
  const requestsWith = (belongings: Belongings) =>
    spelledOut([...ownRequests(belongings, ground), ...hiddenRequests(belongings)]);
  const [withMine, withNobodys] = [requestsWith(mine), requestsWith(nobodysLike(theirs))];
  const tried = new Set<string>();
  const holes: string[] = [];
  for (const [at, { endpoint, fields }] of requestsWith(theirs).entries()) {
    const [own, nobodys] = [withMine[at]!.fields, withNobodys[at]!.fields];
    // The fields whose value comes from an id or a file of the owner, and which are therefore
    // worth trying alone.
    const names = differingFields(fields, nobodys);
    for (const name of names) tried.add(`${endpoint.path}:${name}`);
    // The whole request, and each of its fields alone among the stranger's own.
    const attempts = [
      [newcomer, fields, nobodys],
      [stranger, fields, nobodys],
      ...names
        .filter((name) => name in endpoint.fields && names.length > 1)
        .map((name) => [stranger, { ...own, [name]: fields[name] }, { ...own, [name]: nobodys[name] }] as const),
    ] as const;
    for (const [caller, foreign, absent] of attempts) {
      const outcome = await attempt(caller, endpoint, foreign);
      if (outcome.body.includes(SECRET)) holes.push(`${endpoint.path} tells ${outcome.body}`);
      // A refusal that changed nothing passes whatever its wording. Anything granted or written
      // has to match the outcome for an absent record.
      if (!outcome.isGranted && outcome.changes.length === 0) continue;
      // An answer may repeat the id that was asked for.
      const expected = JSON.stringify(await attempt(caller, endpoint, absent));
      // If the foreign id is 12, the answer about 987654 is rewritten to speak of 12 and then has
      // to equal the real outcome, changes included. Lists are flattened, so that an id within one
      // can be the echo too.
      const echoes = Object.values(foreign).flat().map(String);
      if (!echoes.some((id) => expected.replaceAll(String(NO_ID), id) === JSON.stringify(outcome)))
        holes.push(`${endpoint.path} ${JSON.stringify(foreign)}`);
    }
  }
  // Soft, so that the untried fields and the invalid requests are still reported when there are
  // holes.
  expect.soft(holes).toEqual([]);

  // A field can be excused by its name everywhere, or by path and name for one endpoint: the field
  // `id` of `/qa/questionDetail` is looked up as `/qa/questionDetail:id`.
  const untried = endpoints.flatMap(({ path, fields }) =>
    Object.keys(fields)
      .filter((name) => NAMING.test(name) && !NAMES_NOTHING_PRIVATE.includes(name))
      .map((name) => `${path}:${name}`)
      .filter((field) => !tried.has(field) && !NAMES_NOTHING_PRIVATE.includes(field)),
  );
  expect.soft(untried, 'Give these a row in ownRequests, or say that they name nothing private').toEqual([]);

  // Else the stranger might have been refused for a fault in the request. Last, as some of these remove files.
  const invalid: string[] = [];
  for (const { endpoint, fields } of spelledOut(ownRequests(theirs, ground))) {
    const { isGranted, body } = await attempt(owner, endpoint, fields);
    if (!isGranted) invalid.push(`${endpoint.path} ${body}`);
  }
  expect(invalid).toEqual([]);
});

it("neither tells a learner's secrets nor changes their rows, whichever of their ids stands in whichever field", async () => {
  const { house, learner, endpoints, attempt, takeChanges, spelledOut, ground } = await install();
  const [owner, stranger] = [learner(), learner()];
  takeChanges();
  const theirs = await giveBelongings(house, owner, SECRET);
  // The owner's rows by table and content, kept up to date: an update takes out the old text and
  // puts in the new one. Rows of `exam_question` are left out, as they are found by digest and one
  // may serve several learners.
  const theirRows = new Set<string>();
  for (const { table, before, after } of takeChanges()) {
    if ((before === null || theirRows.delete(table + before)) && table !== 'exam_question')
      theirRows.add(table + after);
  }
  // The check for null is needed because a deleted row leaves its table's name with `null` in the
  // set, which an insert into that table would match. The second half catches rows that carry the
  // owner's id before or after the change, such as a new one written in their name.
  const isTheirs = ({ table, before, after }: Change): boolean =>
    (theirRows.has(table + before) && before !== null) ||
    [before, after].some((row) => JSON.parse(row ?? '{}')[table === 'user' ? 'id' : 'user_id'] === owner.id);
  const valid = spelledOut(ownRequests(await giveBelongings(house, stranger, '乙某私密'), ground));

  const ids = new Set([owner.id, ...Object.values(theirs).filter((value) => typeof value === 'number')]);
  const secrets = [SECRET, owner.mobile, theirs.picturePath, theirs.takePath, theirs.teamCode];
  const holes: string[] = [];
  for (const endpoint of endpoints) {
    // The stranger's own valid values go over the guessed ones, so that the request gets further
    // than the schema where there are such values.
    const request = {
      ...plausibleFields(endpoint.fields, endpoint.required),
      ...valid.find((row) => row.endpoint === endpoint)?.fields,
    };
    const names = Object.keys(endpoint.fields).filter((name) => /(^|_)ids?$/.test(name));
    // First the request as it is, then one id in one field at a time: two id fields and ten ids
    // make 21 attempts.
    for (const fields of [request, ...names.flatMap((name) => [...ids].map((id) => ({ ...request, [name]: id })))]) {
      const { body, changes } = await attempt(stranger, endpoint, fields);
      // Reactions are excused for the rows they change, but not for a secret in their answer.
      const hasChanged = changes.some(isTheirs) && !REACTIONS.includes(endpoint.path);
      if (hasChanged || secrets.some((secret) => body.includes(secret)))
        holes.push(`${endpoint.path} ${JSON.stringify(fields)}`);
    }
  }
  expect(holes).toEqual([]);
});

it('shows a learner nothing of what another has done, but in the lists that all share', async () => {
  const { house, learner, endpoints, attempt } = await install();
  const [owner, newcomer] = [learner(), learner()];
  // Reads as the newcomer, who owns nothing, so a difference between two rounds comes from the
  // owner or from an answer that varies by itself.
  const readAll = async (): Promise<Fields> => {
    const bodies: Fields = {};
    for (const endpoint of endpoints.filter(({ method }) => method === 'GET')) {
      const { body } = await attempt(newcomer, endpoint, plausibleFields(endpoint.fields, endpoint.required));
      bodies[endpoint.path] = body;
    }
    return bodies;
  };
  // Has to come before the belongings are given, as it is the state to compare with.
  const before = await readAll();
  await giveBelongings(house, owner, SECRET);
  expect(differingFields(before, await readAll()).filter((path) => !SHARED_LISTS.includes(path))).toEqual([]);
});
