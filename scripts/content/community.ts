/*
 * Holds the sample community records against the limits and word lists of the contract and against
 * the known people. Each record becomes a list of messages, with false where a check has passed;
 * at the end the false ones fall away and the others become findings. A bad record does not stop
 * the run, so the faults of several records come out together.
 */
import { existsSync } from 'node:fs';
import { MAX_POST_PICTURES, noteTags, postLimits, SHORTEST_QUESTION_TITLE } from '../../contract/community';
import { MAX_TEAM_NAME, teamBounds, teamIcons, teamModes } from '../../contract/team';
import { qaTags, readCommunitySamples, type SamplePost, type SampleReply } from '../../server/community/files';
import { readPeople } from '../../server/people/sampleLearners';
import type { Finding } from './notation';

/** Each is a fault, or false. */
type Faults = (string | false)[];

const isOneOf = (known: readonly string[], word: string): boolean => known.includes(word);

/**
 * Counts code points after trimming, not UTF-16 units, so an emoji made of a surrogate pair counts
 * once. A text of blanks has length 0 and fails the usual least of 1.
 */
function lengthFault(text: string, most: number, least = 1): string | false {
  const { length } = [...text.trim()];
  return (length < least || length > most) && `a text of ${length} characters, not ${least} to ${most}`;
}

/** What is wrong with the sample notes, questions and teams. The "line" of a finding is the place of its record in the file. */
export function checkCommunity({ notes, questions, teams } = readCommunitySamples()): Finding[] {
  const people = readPeople();
  // With 10 people who are not official this is 9: a count of 9 likes passes, 10 is a fault.
  const others = people.filter(({ official }) => !official).length - 1;
  const personFault = (id: number) => !people.some((person) => person.id === id) && `unknown person ${id}`;
  const said = ({ by, text, likes = 0 }: SampleReply, most: number): Faults => [
    personFault(by),
    lengthFault(text, most),
    likes > others && 'more likes than people',
  ];
  // Without shortestTitle the undefined falls back to the default of lengthFault, so a title then
  // needs one character.
  const posted = (post: SamplePost, most: number, shortestTitle?: number): Faults => [
    ...said(post, most),
    lengthFault(post.title, postLimits.title, shortestTitle),
    (post.kept ?? 0) > others && 'kept by more than there are people',
    ...(post.replies ?? []).flatMap((reply) => said(reply, postLimits.reply)),
  ];
  const outside = (value: number, bound: keyof typeof teamBounds) =>
    (value < teamBounds[bound].minimum || value > teamBounds[bound].maximum) && `${bound} is out of bounds`;
  // Repeats are kept on purpose: an id whose first and last place in this list differ has two
  // seats, be it in one team or in two.
  const teamed = teams.flatMap(({ members }) => members);

  // The keys become file names below, so notes is reported in content/community/notes.json.
  // Pictures are looked up under public in the working directory, so their paths need a leading
  // slash.
  const faults: Record<string, Faults[]> = {
    notes: notes.map(({ tags, pictures = [], ...note }) => [
      ...posted(note, postLimits.note),
      ...tags.map((tag) => !isOneOf(noteTags, tag) && `unknown tag ${tag}`),
      ...pictures.map((picture) => !existsSync(`public${picture}`) && `unknown picture ${picture}`),
      pictures.length > MAX_POST_PICTURES && 'too many pictures',
    ]),
    questions: questions.map((question) => [
      ...posted(question, postLimits.question, SHORTEST_QUESTION_TITLE),
      !qaTags.some(({ name }) => name === question.tag) && `unknown tag ${question.tag}`,
    ]),
    teams: teams.map(({ name, icon, mode, dailyTarget, seats, members }) => [
      lengthFault(name, MAX_TEAM_NAME),
      !(isOneOf(teamIcons, icon) && isOneOf(teamModes, mode)) && 'unknown icon or mode',
      outside(dailyTarget, 'daily_target'),
      outside(seats, 'max_members'),
      (members.length === 0 || members.length >= seats) && 'needs a founder and a free seat',
      ...members.map(
        (id) => personFault(id) || (teamed.indexOf(id) !== teamed.lastIndexOf(id) && `${id} has two seats`),
      ),
    ]),
  };
  return Object.entries(faults).flatMap(([name, records]) =>
    records.flatMap((found, at) =>
      found.flatMap((message): Finding[] =>
        message ? [{ severity: 'fault', file: `content/community/${name}.json`, line: at + 1, message }] : [],
      ),
    ),
  );
}
