import { defineComponent } from 'vue';
import { platform } from '../../platform/current';
import { workbookApi } from '../api/workbookApi';
import DailyLearningGate from '../components/learning/DailyLearningGate.vue';
import { whileLocked } from '../utils/async/whileLocked';
import { newDailyClientToken } from '../utils/learning/clientToken';
import { parseEntryIds } from '../utils/learning/entryIds';
import { goToVocabularyHome } from '../utils/learning/roundEnd';
import { orderAsSent } from '../utils/learning/sortPreference';
import { learningKeys, type LearningMode, writeRecord } from '../utils/learning/storageKeys';
import { type ActiveTaskReference, readActiveTaskId, removeActiveTask } from '../utils/learning/task/activeTask';
import { readErrorMessage } from '../utils/learning/task/errorMessage';
import { type LearningTask, validateExtraLearningCount } from '../utils/learning/task/learningTask';
import type { PreparationState } from '../utils/learning/task/preparationState';
import {
  type DailyPreparationReference,
  type DailyTaskRequest,
  dailyTaskRequestKey,
  taskTypeOf,
} from '../utils/learning/task/requestReference';
import {
  cancelDailyPreparation,
  clearDailySpeedRequestReference,
  performDailyLearningTaskRequest,
  type TaskRequestOptions,
  type TaskRequestPage,
} from '../utils/learning/task/taskRequest';
import { leftToPage } from './leftToPage';

/** What the mixin asks of its page. */
export interface DailyLearningHost {
  /** The account that the page was opened for; empty when nobody is logged in. */
  storageAccountId: string;
  workbookId: string | number;
  restartGeneration: number;
  sessionFinished: boolean;
  /** Of classic study. */
  entryOrder?: string;
  routeLearningTaskId?: number;
  /** Loads the words of the task that has just become ready. */
  beginDailyTask(): Promise<void>;
}

const services = () => ({ api: workbookApi, storage: platform.storage });

/** Gets a study page the task of the day, and offers the daily gate where there is nothing left to study. */
export const dailyLearningTaskMixin = defineComponent({
  components: { DailyLearningGate },
  data: () => ({
    /** The page sets both when it loads. */
    useDailyTask: false,
    dailyLearningMode: '' as LearningMode | '',

    dailyTask: null as LearningTask | null,
    dailyGateVisible: false,
    /** What the learner chose at the gate is being done. */
    dailyTaskBusy: false,
    dailyTaskRequest: null as DailyTaskRequest | null,
    dailyTaskAnswer: null as Promise<boolean> | null,
    /** The page sets it when what remains of a task cannot form a group. */
    dailyTaskReplanRequired: false,
    dailyTaskReplanRequest: null as (DailyTaskRequest & { fromTaskId: number }) | null,
    dailyTaskDisposed: false,
    /** The learner is leaving, and needs not be asked again. */
    exitConfirmed: false,

    dailyPreparation: null as PreparationState | null,
    dailyPreparationActive: false,
    dailyPreparationPaused: false,
    /** Answers to an older number are dropped. */
    dailyPreparationSequence: 0,
    dailyPreparationReference: null as DailyPreparationReference | null,
    dailyPreparationRunner: null as TaskRequestPage['dailyPreparationRunner'],
  }),
  computed: {
    /** Every page gives itself. */
    dailyLearningHost: (): DailyLearningHost & TaskRequestPage => leftToPage('dailyLearningHost'),
  },
  onShow() {
    this.dailyPreparationPaused = false;
    this.dailyPreparationRunner?.resume();
  },
  onHide() {
    this.dailyPreparationPaused = true;
    this.dailyPreparationRunner?.pause();
  },
  onUnload() {
    this.dailyTaskDisposed = true;
    this.dailyPreparationSequence += 1;
    this.dailyPreparationRunner?.dispose();
  },
  methods: {
    /** `true`: `dailyTask` is ready; `false`: the gate shows. Whoever asks while a request runs gets the answer to that one. */
    requestDailyLearningTask(extraCount = 0, options: TaskRequestOptions = {}): Promise<boolean> {
      this.dailyTaskAnswer ??= performDailyLearningTaskRequest(
        this.dailyLearningHost,
        services(),
        extraCount,
        options,
      ).finally(() => (this.dailyTaskAnswer = null));
      return this.dailyTaskAnswer;
    },
    cancelDailyPreparation(): Promise<boolean> {
      return cancelDailyPreparation(this.dailyLearningHost, services());
    },
    clearDailySpeedRequestReference(clientToken = '') {
      clearDailySpeedRequestReference(this.dailyLearningHost, platform.storage, clientToken);
    },

    // --- The task that the page goes on with when it is opened again ----------------------------------------------------

    dailyTaskResumeKey(): string {
      const { storageAccountId, workbookId, dailyLearningMode: mode } = this.dailyLearningHost;
      return mode && learningKeys.activeTask(storageAccountId, mode, workbookId);
    },
    /** Whether it is stored now. */
    persistDailyTaskReference(): boolean {
      const reference: ActiveTaskReference = { task_id: this.dailyTask?.task_id ?? 0 };
      const key = this.dailyTaskResumeKey();
      if (!reference.task_id || !writeRecord(platform.storage, key, reference)) return false;
      return readActiveTaskId(platform.storage, key) === reference.task_id;
    },
    clearDailyTaskReference() {
      removeActiveTask(platform.storage, this.dailyTaskResumeKey(), this.dailyTask?.task_id ?? 0);
    },

    // --- The gate -------------------------------------------------------------------------------------------------------

    cancelDailyLearning() {
      if (this.dailyTaskBusy) return;
      this.dailyGateVisible = false;
      this.exitConfirmed = true;
      this.dailyLearningHost.sessionFinished = true;
      void goToVocabularyHome();
    },
    startExtraLearning(count: number): Promise<void> {
      return this.actAtGate('任务准备失败，请重试', () =>
        this.requestDailyLearningTask(validateExtraLearningCount(count, this.dailyTask?.unlearned_count ?? 0)),
      );
    },
    async retryDailyLearningTask(): Promise<void> {
      if (this.dailyTask?.status !== 'classic_content_unavailable') return;
      await this.actAtGate('任务准备失败，请重试', () =>
        this.requestDailyLearningTask(this.dailyTaskRequest?.extraCount, { retryFailed: true }),
      );
    },
    /** Asks for a new task in the place of what remains. Every attempt sends the same token. */
    async replanDailyLearningTask(): Promise<void> {
      const { dailyTask: task } = this;
      const host = this.dailyLearningHost;
      if (!this.dailyTaskReplanRequired || !task || this.dailyLearningMode !== 'classic') return;
      await this.actAtGate('重新安排失败，请重试', async () => {
        const isExtra = task.task_type === 'extra';
        const extraCount = isExtra ? parseEntryIds(task.remaining_entry_ids).length : 0;
        if (isExtra && extraCount === 0) throw new Error('本次学习任务已变化，请返回重新进入');
        if (this.dailyTaskReplanRequest?.fromTaskId !== task.task_id) {
          const key = dailyTaskRequestKey(
            host.workbookId,
            taskTypeOf(extraCount),
            extraCount,
            orderAsSent(host.entryOrder),
          );
          this.dailyTaskReplanRequest = { fromTaskId: task.task_id, key, token: newDailyClientToken(), extraCount };
        }
        this.dailyTaskRequest = this.dailyTaskReplanRequest;
        const isReady = await this.requestDailyLearningTask(extraCount);
        host.routeLearningTaskId = 0;
        this.dailyTaskReplanRequired = false;
        this.dailyTaskReplanRequest = null;
        return isReady;
      });
    },
    /** One thing at a time. Where `ask` gets a task that is ready, the page studies it. */
    async actAtGate(failureText: string, ask: () => Promise<boolean>): Promise<void> {
      await whileLocked(this, 'dailyTaskBusy', async () => {
        try {
          if (await ask()) await this.dailyLearningHost.beginDailyTask();
        } catch (failure) {
          if (!this.dailyTaskDisposed) platform.ui.toast({ title: readErrorMessage(failure, failureText) });
        }
      });
    },
  },
});
