import { defineComponent } from 'vue';
import { registerAppHideShowHooks } from '../utils/appHooks';
import type { VideoStage } from '../utils/listen/video/videoStage';

/** What the mixin asks of its page. */
export interface VideoStageHost {
  stage: VideoStage;
}

const stageOf = (page: object): VideoStage => (page as VideoStageHost).stage;

/** Tells a page's video what happens to the page and to the app. */
export const videoStageMixin = defineComponent({
  data: () => ({ offAppHooks: () => {} }),
  onLoad() {
    const stage = stageOf(this);
    this.offAppHooks = registerAppHideShowHooks(
      () => stage.hideApp(),
      () => stage.fullscreen.resumeAfterAppHide(),
    );
  },
  onShow() {
    stageOf(this).show();
  },
  onReady() {
    void stageOf(this).cover.refreshBounds();
  },
  onResize() {
    stageOf(this).resize();
  },
  onHide() {
    stageOf(this).hide();
  },
  onUnload() {
    this.offAppHooks();
    stageOf(this).dispose();
  },
  /** A sheet that is open has taken that step before it gets here. */
  onBackPress() {
    const { fullscreen } = stageOf(this);
    const isConsumed = fullscreen.isOn;
    if (isConsumed) fullscreen.exit();
    return isConsumed;
  },
});
