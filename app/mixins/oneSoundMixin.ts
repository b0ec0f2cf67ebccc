import { defineComponent, markRaw } from 'vue';
import type { AudioContext } from '../../platform/platform';
import { createWordAudioContext, releaseWordAudioContext } from '../utils/audio/wordAudioContext';

/** For pages whose words and recordings are heard one at a time, and only while the page is in sight. */
export const oneSoundMixin = defineComponent({
  data: () => ({
    audioCtx: null as AudioContext | null,
    /** Which of the page's recordings is heard; 0 for any other sound, and in silence. */
    playingId: 0,
  }),
  onHide() {
    this.killAudio();
  },
  onUnload() {
    this.killAudio();
  },
  methods: {
    /** Takes the place of what is heard now. */
    playSound(url: string, recordingId = 0): AudioContext {
      this.killAudio();
      const audio = markRaw(createWordAudioContext());
      this.audioCtx = audio;
      this.playingId = recordingId;
      audio.src = url;
      audio.play();
      return audio;
    },
    killAudio() {
      releaseWordAudioContext(this.audioCtx);
      this.audioCtx = null;
      this.playingId = 0;
    },
  },
});
