/*
 * Turns a history row into what the statistics list shows of a session. The kind and exam type
 * settle the look and label first, because the name is then built with that label. Accuracy is
 * worked out afresh from the right answers and the session's total.
 */
import { percentOf } from '../../../../contract/arithmetic';
import { type HistoryRow, kindLabels } from '../../../utils/exam/results/historyRow';
import { minuteText } from '../../../utils/time/timeText';

const paperLook = { icon: 'file-lines', iconColor: '#1BA874', iconBg: '#DCF2E1' };
const looks = {
  subject: paperLook,
  real: paperLook,
  mock: { icon: 'book-open', iconColor: '#FBAA28', iconBg: '#FEECD0' },
  special: { icon: 'book-open', iconColor: '#48ACFC', iconBg: '#E1F0FE' },
} satisfies Record<HistoryRow['kind'], object>;

function trainType({ kind, examType }: HistoryRow) {
  const type = { label: kindLabels[kind] as string, ...looks[kind] };
  if (kind !== 'special') return type;
  // Grammar keeps the look of special training and changes its label; listening changes the icon
  // too.
  if (examType.includes('语法')) return { ...type, label: '语法专项' };
  return examType.includes('听力') ? { ...type, label: '听力专项', icon: 'headphones' } : type;
}

function sessionName({ kind, title, sectionName, status, examType }: HistoryRow, typeLabel: string): string {
  // An untitled mock leaves its exam type out, which would only show the raw word "mock".
  if (kind !== 'subject') return title || `${examType === 'mock' ? '' : examType} ${typeLabel}`.trim();
  return [title, sectionName, typeLabel, status === 'ongoing' && '未完成'].filter(Boolean).join(' · ');
}

function usedText(seconds: number): string {
  if (seconds <= 0) return '—';
  // Rounded before the hours are split off, so 3599 seconds become 60 minutes and read as one
  // hour, not as "60 分钟".
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return `${minutes} 分钟`;
  const hours = Math.floor(minutes / 60);
  return minutes % 60 > 0 ? `${hours} 时 ${minutes % 60} 分` : `${hours} 小时`;
}

/** A session as the statistics list it: its accuracy is that of all its questions. */
export function recentSessionOf(row: HistoryRow) {
  const type = trainType(row);
  // Without a total the answered questions stand in: 6 right of 8 answered is 75%.
  const total = row.total > 0 ? row.total : row.answered;
  return {
    row,
    type,
    total,
    name: sessionName(row, type.label),
    // Nobody has judged essays and translations.
    isJudged: total > 0,
    accuracy: percentOf(row.right, total),
    times: `${minuteText(row.time)}\u3000|\u3000用时 ${row.kind === 'subject' ? '不计时' : usedText(row.usedSec)}`,
  };
}
