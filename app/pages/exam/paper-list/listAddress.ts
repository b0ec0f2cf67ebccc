/*
 * Turns the address of a paper list into a query object and back, and derives from that object the
 * list's names, its cache key and the address of each paper. Reading fills in the defaults, so the
 * other functions can count on a complete query. The parameter names written by listUrl are the
 * ones readListQuery reads, and the two must change together.
 */
import type { PageQuery } from '../../../../platform/platform';
import { jlptModuleSections, type PaperKind } from '../../../utils/exam/home/homeEntries';
import { hasPaperFilter, type PaperFilter } from '../../../utils/exam/papers/paperGroups';
import { sectionPages } from '../../../utils/exam/routing/answeringPages';
import { PAPER_LIST_PREFIX } from '../../../utils/login/learnerTraces';
import { pageAddress } from '../../../utils/navigation/pageAddress';
import { idInAddress } from '../../../utils/records/positiveId';
import { decodeText } from '../../../utils/text/decodeText';

/** Which papers a list holds. */
interface PaperListQuery {
  source: string;
  level: string;
  examTypeId: number;
  kind: PaperKind;
  /** The name of a drill's module: its papers open that drill. */
  moduleType: string;
}

const familyNames: ReadonlyMap<string, { title: string; badge: string }> = new Map([
  ['gaokao', { title: '高考', badge: '高考' }],
  ['kaoyan', { title: '考研', badge: '考研' }],
  ['others', { title: '其他考试', badge: '其他' }],
]);

/**
 * An address without parameters means JLPT, N1, exam type 1, past papers. Any kind other than
 * 'mock' also reads as 'zhenti', so an unknown value cannot reach the cache key.
 */
export const readListQuery = (query: PageQuery): PaperListQuery => ({
  source: decodeText(query['source']) || 'jlpt',
  level: decodeText(query['level']) || 'N1',
  examTypeId: idInAddress(query['exam_type_id']) || 1,
  kind: query['kind'] === 'mock' ? 'mock' : 'zhenti',
  moduleType: decodeText(query['type']),
});

export const listUrl = ({ source, level, examTypeId, kind, moduleType }: PaperListQuery): string =>
  pageAddress('/pages/exam/paper-list', { source, level, exam_type_id: examTypeId, kind, type: moduleType });

/**
 * JLPT lists are named by level and the others by family: N3 with kind mock gives 'N3 模拟试卷',
 * gaokao gives '高考 试卷列表'. A module name takes the place of the kind, and an unknown source falls
 * back to '考试'.
 */
export function listNames({ source, level, kind, moduleType }: PaperListQuery): { navTitle: string; badge: string } {
  const { title, badge } =
    source === 'jlpt' ? { title: level, badge: level } : (familyNames.get(source) ?? { title: '考试', badge: '考试' });
  const papers = kind === 'mock' ? '模拟试卷' : '试卷列表';
  return { navTitle: `${title} ${moduleType ? `${moduleType}专项` : papers}`, badge };
}

export function listCacheKey(list: PaperListQuery, tabIndex: number, filter: PaperFilter): string {
  // JLPT, type 3, mock, first tab and no module end in '_jlpt_3_mock_0_'; the empty module leaves
  // the trailing underscore.
  const key = [PAPER_LIST_PREFIX, list.source, list.examTypeId, list.kind, tabIndex, list.moduleType].join('_');
  const { keyword, year, month, difficulty } = filter;
  // Serialized as an array so that neighbouring fields cannot run together; an unfiltered list
  // keeps the plain key.
  return hasPaperFilter(filter) ? `${key}_filter_${JSON.stringify([keyword, year, month, difficulty])}` : key;
}

export function paperUrl({ source, moduleType }: PaperListQuery, paperId: string): string {
  // An empty or unknown module name finds no section, and the paper opens on its detail page
  // instead of in a drill.
  const section = jlptModuleSections.get(moduleType);
  if (!section) return pageAddress('/pages/exam/paper-detail', { source, paper_id: paperId });
  // Listening starts at an intro page of its own; the other sections go straight to their
  // answering page.
  const page = section === 'listening' ? '/pages/exam/listen-intro' : sectionPages[section];
  return pageAddress(page, { mode: 'special', source, section_code: section, paper_id: paperId });
}
