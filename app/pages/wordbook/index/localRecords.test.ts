/*
 * Checks what a restart and a delete of a wordbook remove from the device, on a fake phone filled
 * from one table of records. Each row says whether its key outlives either event, and the tests
 * compare the keys still stored with the rows expected to stay. Near misses are among them, such
 * as another account's progress or books 120 and 112.
 */
import { expect, it, vi } from 'vitest';
import { usePlatform } from '../../../../platform/current';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { clearDeletedWorkbookLocalState, clearRestartedWorkbookLocalState } from './localRecords';

/**
 * Not in the table, as a restart writes this key itself; the tests look at it separately.
 */
const MARKER = 'workbook_restart_v2_u5_12';

/** Whether a record outlives the restart and the delete of book 12 by account 5. */
const records: [key: string, value: unknown, afterRestart: boolean, afterDelete: boolean][] = [
  ['workbook_restart_at_12', 1, false, false],
  ['current_workbook_id', '12', true, false],
  ['learning_task_active_v1_u5_classic_12', {}, true, false],
  ['learning_task_active_v1_u5_speed_12', {}, true, false],
  ['classic_progress_12_77', {}, false, false],
  ['classic_progress_v2_u5_12_g0_77', {}, false, false],
  ['classic_progress_v2_u7_12_g0_77', {}, true, true],
  ['classic_progress_v2_u5_120_g0_77', {}, true, true],
  ['classic_progress_v2_u5_current_g0_77', {}, true, true],
  ['speed_submit_pending_v3_u7_12_g0', {}, false, false],
  ['speed_submit_pending_v2_u5_12', {}, false, false],
  ['speed_submission_recovery_v4_u5_12_g1_s3-4_t99', {}, false, false],
  ['speed_group_checkpoint_v2_u5_112_g1', {}, true, true],
  ['speed_progress_v1_u5_12_g0', {}, true, true],
  ['classic_exercise_context_v2_u5', { workbook_id: '12' }, false, false],
  ['classic_interleave_result_v2_u5', { workbookId: 13 }, true, true],
];

function phoneWithRecords() {
  const phone = createFakePhone();
  usePlatform(phone.platform);
  const { storage } = phone.platform;
  storage.set('token', 'token');
  // The clean-up takes the account from storage, so this login is what makes the u5 keys its own.
  storage.set('userInfo', { id: 5 });
  for (const [key, value] of records) storage.set(key, value);
  const left = () => records.map(([key]) => key).filter((key) => storage.get(key) !== undefined);
  return { phone, storage, left };
}

/**
 * Column 2 is the restart, column 3 the delete.
 */
const outliving = (column: 2 | 3): string[] => records.filter((row) => row[column]).map(([key]) => key);

it('marks a restart by the clock of the phone, and removes the records of the old round alone', () => {
  const { storage, left } = phoneWithRecords();
  const before = Date.now();
  clearRestartedWorkbookLocalState(storage, 12, 2);
  expect(left()).toEqual(outliving(2));
  expect(storage.get(MARKER)).toEqual({ restart_generation: 2, restarted_at: expect.toSatisfy((at) => at >= before) });
});

it('removes the old round also when the marker cannot be written', () => {
  const { phone, storage, left } = phoneWithRecords();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Writing the marker now throws, and the old restart key, which is removed later in the same try
  // block, stays. The round's records still go, as their removal comes after the catch.
  phone.storageFull = true;
  clearRestartedWorkbookLocalState(storage, 12, 1);
  expect(left()).toEqual(['workbook_restart_at_12', ...outliving(2)]);
});

it('leaves nothing of a deleted book, and the choice of another book alone', () => {
  const { storage, left } = phoneWithRecords();
  storage.set(MARKER, { restart_generation: 1 });
  // Book 2 shares its last digit with book 12; a match on the bare ending would remove records
  // here.
  clearDeletedWorkbookLocalState(storage, 2);
  expect(left()).toHaveLength(records.length);
  clearDeletedWorkbookLocalState(storage, 12);
  expect(left()).toEqual(outliving(3));
  expect(storage.get(MARKER)).toBeUndefined();
});
