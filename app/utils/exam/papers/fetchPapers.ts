import type { ApiEnvelope, Listed } from '../../../../contract/envelope';
import type { PaperRow } from '../../../../contract/exam/results';
import type { practiceApi } from '../../../api/practiceApi';
import type { Parameters } from '../../../api/request/request';
import { type FieldsOf, recordOf, recordsOf, textIn } from '../../records/fields';
import { countOf } from '../../records/numbers';
import { textOf } from '../../text/textOf';
import { firstNumber } from '../questions/itemFields';

type PaperApi = Pick<typeof practiceApi, 'paperList'>;

/** A paper of the server, or one that the paper list has stored. */
export type PaperFields = FieldsOf<PaperRow, 'id' | 'completion'>;

/** As some servers send papers, and as the paper list stores them. */
export interface YearGroup {
  year: string;
  list: PaperFields[];
  papers: PaperFields[];
}

/** `data` holds `list`, or the server's own `groups` of years. */
export interface PaperListAnswer {
  data: FieldsOf<Listed<PaperRow>, 'groups'>;
}

const PAGE_SIZE = 50;

export const paperIdOf = (row: PaperFields): string => textOf(row.paper_id || row.id || '');

export const papersOfGroup = (group: FieldsOf<YearGroup>): PaperFields[] => recordsOf(group.list ?? group.papers);

/** The papers of an answer in their order, however they are grouped. */
export function paperRowsOf({ data }: PaperListAnswer): PaperFields[] {
  if (Array.isArray(data.list)) return recordsOf(data.list);
  return recordsOf<YearGroup>(data.groups).flatMap((group) =>
    papersOfGroup(group).map((row) => ({ ...row, year: row.year || group.year })),
  );
}

function eachOnce(rows: PaperFields[]): PaperFields[] {
  const seen = new Set(['']);
  return rows.filter((row) => !seen.has(paperIdOf(row)) && seen.add(paperIdOf(row)));
}

function checked(answer: ApiEnvelope): PaperListAnswer {
  const data: PaperListAnswer['data'] = recordOf(answer.data);
  const isListed = Array.isArray(data.list) || Array.isArray(data.groups);
  if (Number(answer.code ?? 1) !== 1 || !isListed) throw new Error('invalid_paper_list_response');
  return { ...answer, data };
}

/** Reads the server's list to its end, and stops as soon as `isCurrent` says that nobody waits for it. A single page comes as it is. */
export async function fetchAllPaperPages(
  api: PaperApi,
  params: Parameters,
  isCurrent = () => true,
): Promise<PaperListAnswer> {
  const ask = async (page: number): Promise<PaperListAnswer> => {
    const answer = isCurrent() && (await api.paperList({ ...params, page, page_size: PAGE_SIZE }));
    if (!answer || !isCurrent()) throw new Error('paper_list_cancelled');
    return checked(answer);
  };
  const first = await ask(1);
  const pages = Math.ceil((countOf(first.data.total) ?? 0) / PAGE_SIZE);
  if (pages <= 1) return first;

  const rows = paperRowsOf(first);
  for (let page = 2; page <= pages; page += 1) rows.push(...paperRowsOf(await ask(page)));
  return { ...first, data: { ...first.data, groups: undefined, list: eachOnce(rows) } };
}

/** The mock papers for the kind "mock", else the real ones; the newest year first. */
export async function fetchPapersBySourceType(
  api: PaperApi,
  params: Parameters,
  kind: string,
  isCurrent = () => true,
): Promise<PaperListAnswer> {
  const lists = await Promise.all(
    (kind === 'mock' ? ['mock', 'mock_ai'] : ['real']).map(async (type) => {
      const answer = await fetchAllPaperPages(api, { ...params, source_type: type }, isCurrent);
      return paperRowsOf(answer).filter((row) => textIn(row, 'source_type') === type);
    }),
  );
  const list = eachOnce(lists.flat()).sort(
    (one, other) =>
      firstNumber(other.year) - firstNumber(one.year) || firstNumber(paperIdOf(other)) - firstNumber(paperIdOf(one)),
  );
  return { data: { list } };
}

export const matchesKeyword = (name: unknown, keyword: string): boolean =>
  textOf(name).toLowerCase().includes(keyword.trim().toLowerCase());
