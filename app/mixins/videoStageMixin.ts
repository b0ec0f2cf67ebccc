import { defineComponent } from 'vue';
import { registerAppHideShowHooks } from '../utils/appHooks';
import type { VideoStage } from '../utils/listen/video/videoStage';
import { leftToPage } from './leftToPage';

/** What the mixin asks of its page. */
export interface VideoStageHost {
  stage: VideoStage;
}

/** Tells a page's video what happens to the page and to the app. */
export const videoStageMixin = defineComponent({
  data: () => ({ offAppHooks: () => {} }),
  computed: {
    /** Every page gives itself. */
    videoStageHost: (): VideoStageHost => leftToPage('videoStageHost'),
  },
  onLoad() {
    const stage = this.videoStageHost.stage;
    this.offAppHooks = registerAppHideShowHooks(
      () => stage.hideApp(),
      () => stage.fullscreen.resumeAfterAppHide(),
    );
  },
  onShow() {
    this.videoStageHost.stage.show();
  },
  onReady() {
    void this.videoStageHost.stage.cover.refreshBounds();
  },
  onResize() {
    this.videoStageHost.stage.resize();
  },
  onHide() {
    this.videoStageHost.stage.hide();
  },
  onUnload() {
    this.offAppHooks();
    this.videoStageHost.stage.dispose();
  },
  /** A sheet that is open has taken that step before it gets here. */
  onBackPress() {
    const { fullscreen } = this.videoStageHost.stage;
    const isConsumed = fullscreen.isOn;
    if (isConsumed) fullscreen.exit();
    return isConsumed;
  },
});
