import { defineComponent } from 'vue';

const PAUSE_MS = 60_000;

/** `countdown`: the seconds until another code may be asked for. It ends with its component. */
export const resendCountdownMixin = defineComponent({
  data: () => ({ countdown: 0, countdownTimer: undefined as ReturnType<typeof setInterval> | undefined }),
  beforeUnmount() {
    clearInterval(this.countdownTimer);
  },
  methods: {
    /** The end of the pause after a code that was sent just now. */
    nextResend: (): number => Date.now() + PAUSE_MS,
    /** By the clock: timers run slowly while the learner reads the message in another app. */
    countDownTo(resendAt: number) {
      clearInterval(this.countdownTimer);
      const count = () => {
        this.countdown = Math.max(0, Math.ceil((resendAt - Date.now()) / 1000));
        if (this.countdown === 0) clearInterval(this.countdownTimer);
      };
      this.countdownTimer = setInterval(count, 1000);
      count();
    },
  },
});
