import { defineComponent } from 'vue';
import type { RoundKindName } from '../utils/training/round/kinds';
import { Training } from '../utils/training/round/training';

/** Ties a page of spelling or dictation to its `training`. The page shows `<training-frame>` with its own question in it. */
export const trainingFrameMixin = (kind: RoundKindName) =>
  defineComponent({
    data(): { training: Training } {
      return { training: new Training(kind, (options) => this.confirmDlgOpen(options)) };
    },
    onLoad(query) {
      this.training.load(query);
    },
    onShow() {
      this.training.show();
    },
    onHide() {
      this.training.round?.pause();
    },
    onUnload() {
      this.training.unload();
    },
    onBackPress() {
      if (this.training.phase === 'choose') return false;
      void this.training.goBack();
      return true;
    },
  });
