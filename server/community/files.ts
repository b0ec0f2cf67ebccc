import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { QaTag } from '../../contract/community';
import type { TeamMode } from '../../contract/team';
import { projectFolder } from '../settings';

/** Who says what. `by` is the id of a person of `content/people.json`; `likes` says how many of the others like it. */
export interface SampleReply {
  by: number;
  text: string;
  likes?: number;
  best?: boolean;
}

export interface SamplePost extends SampleReply {
  title: string;
  daysAgo: number;
  /** How many of the others keep it. */
  kept?: number;
  replies?: SampleReply[];
}

export interface SampleTeam {
  name: string;
  icon: string;
  mode: TeamMode;
  dailyTarget: number;
  seats: number;
  /** The founder first. */
  members: number[];
}

export interface CommunitySamples {
  notes: (SamplePost & { tags: string[]; pictures?: string[] })[];
  questions: (SamplePost & { tag: string })[];
  teams: SampleTeam[];
}

const read = <Value>(name: string): Value =>
  JSON.parse(readFileSync(join(projectFolder, `content/community/${name}.json`), 'utf8')) as Value;

export const qaTags: readonly QaTag[] = read('tags');

export const readCommunitySamples = (): CommunitySamples => ({
  notes: read('notes'),
  questions: read('questions'),
  teams: read('teams'),
});
