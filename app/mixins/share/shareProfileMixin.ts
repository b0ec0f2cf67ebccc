/*
 * Holds the learner's profile for a share sheet and turns a poster description into an image on a
 * canvas. A profile counts as current only while it is loaded, its generation is the latest and
 * its token is still the stored one. Each load or drop raises the generation, and whatever waits
 * compares the number it started with before it writes or returns anything. A sheet awaits
 * `ensureShareProfileAuthority` before `exportPoster`, which yields an empty path without a
 * current profile.
 */
import { defineComponent } from 'vue';
import { platform } from '../../../platform/current';
import type { Canvas } from '../../../platform/platform';
import { readToken } from '../../utils/login/storedLogin';
import { initialOf } from '../../utils/pictures/avatarLook';
import { drawShareAvatar } from '../../utils/poster/drawShareAvatar';
import { Pen } from '../../utils/poster/pen';
import {
  exportPosterImage,
  loadPosterPictures,
  type Poster,
  type PosterLearner,
  type PosterSize,
} from '../../utils/poster/poster';
import { fetchShareProfile } from '../../utils/share/shareProfile';
import { leftToPage } from '../leftToPage';

const CANVAS_ID = 'shareCanvas';

/** What the mixin asks of its sheet, beside a `<canvas v-bind="posterCanvas">`. */
export interface ShareProfileHost {
  visible: boolean;
}

/**
 * The single source of the empty state, for the initial data and for each reset. Loading flag and
 * generation stay outside, since a reset must not turn the generation back.
 */
const noProfile = () => ({
  shareProfileNickname: '',
  shareProfileAvatar: '',
  shareProfileAvatarFrame: '',
  shareProfileRevision: 0,
  /** The token of the login that the profile belongs to. */
  shareProfileIdentity: '',
  shareProfileReady: false,
});

/** Makes posters with the learner's name and picture, always those of now: a changed profile or login makes older ones void. */
export const shareProfileMixin = defineComponent({
  data: () => ({
    ...noProfile(),
    shareProfileLoading: false,
    shareProfileRequestGeneration: 0,
    posterSize: { width: 0, height: 0 },
  }),
  computed: {
    /** Every sheet gives itself. */
    shareProfileHost: (): ShareProfileHost => leftToPage('shareProfileHost'),
    shareProfileAvatarText(): string {
      return initialOf(this.shareProfileNickname);
    },
    /** For `ShareProfileLine`. */
    shareProfileLine(): { nickname: string; avatar: string; frame: string; loading: boolean } {
      const { shareProfileNickname: nickname, shareProfileAvatar: avatar, shareProfileAvatarFrame: frame } = this;
      return { nickname, avatar, frame, loading: this.shareProfileLoading };
    },
    // Before the first poster the canvas measures 0 by 0; `posterCanvasOf` sets the size that is
    // bound here.
    posterCanvas(): { id: string; class: string; style: string } {
      const { width, height } = this.posterSize;
      return {
        id: CANVAS_ID,
        class: 'invisible fixed top-0 right-full',
        style: `width: ${width}px; height: ${height}px`,
      };
    },
  },
  mounted() {
    platform.events.on('user-profile-updated', this.onShareProfileUpdated);
  },
  beforeUnmount() {
    platform.events.off('user-profile-updated', this.onShareProfileUpdated);
    // Raises the generation, so a request that ends after unmounting writes nothing.
    this.dropShareProfile();
  },
  methods: {
    onShareProfileUpdated() {
      this.dropShareProfile();
      // A hidden sheet stays empty until `ensureShareProfileAuthority` loads the profile on
      // demand.
      if (this.shareProfileHost.visible) void this.loadShareProfileAuthority();
    },
    /** Also what is still on its way. */
    dropShareProfile() {
      this.shareProfileRequestGeneration += 1;
      this.shareProfileLoading = false;
      this.invalidateShareProfileAuthority();
    },
    invalidateShareProfileAuthority() {
      Object.assign(this, noProfile());
    },
    /** Whether the profile is there now, and still the newest. */
    async loadShareProfileAuthority(): Promise<boolean> {
      this.dropShareProfile();
      // Taken after the drop, which has just raised it. If this load gets 4 and another starts,
      // the counter is 5 and this one's answer is discarded.
      const generation = this.shareProfileRequestGeneration;
      const isNewest = () => this.shareProfileRequestGeneration === generation;
      this.shareProfileLoading = true;
      try {
        // Read before the request: should the login change meanwhile, the profile is filed under
        // the old token and the currency check refuses it.
        const token = readToken(platform.storage);
        const { nickname, avatar, avatarFrame, revision } = await fetchShareProfile();
        if (!isNewest()) return false;
        this.shareProfileNickname = nickname;
        this.shareProfileAvatar = avatar;
        this.shareProfileAvatarFrame = avatarFrame;
        this.shareProfileRevision = revision;
        this.shareProfileIdentity = token;
        this.shareProfileReady = true;
        return true;
      } catch {
        return false;
      } finally {
        // An outdated load must not switch off the loading sign of the one that replaced it.
        if (isNewest()) this.shareProfileLoading = false;
      }
    },
    // Without an argument the generation is compared with itself, so just readiness and login
    // decide. With one, work begun under generation 3 is refused once the counter is at 4. An
    // empty token never counts as a login.
    isShareProfileAuthorityCurrent(generation?: number): boolean {
      return (
        this.shareProfileReady &&
        (generation ?? this.shareProfileRequestGeneration) === this.shareProfileRequestGeneration &&
        this.shareProfileIdentity !== '' &&
        this.shareProfileIdentity === readToken(platform.storage)
      );
    },
    onShareProfileAvatarError() {
      // Clearing the address alone keeps the profile ready, and the poster falls back on the
      // initial. If the profile is outdated anyway, all of it goes.
      if (this.isShareProfileAuthorityCurrent()) this.shareProfileAvatar = '';
      else this.invalidateShareProfileAuthority();
    },
    onShareProfileAvatarFrameError() {
      if (this.isShareProfileAuthorityCurrent()) this.shareProfileAvatarFrame = '';
      else this.invalidateShareProfileAuthority();
    },
    /** Before a poster is drawn or shared: `false` says why by itself, and the poster must not be made. */
    async ensureShareProfileAuthority(): Promise<boolean> {
      if (this.isShareProfileAuthorityCurrent()) return true;
      platform.ui.showLoading({ title: '刷新分享资料中…', mask: true });
      const isLoaded = await this.loadShareProfileAuthority();
      platform.ui.hideLoading();
      // Asked again after loading, because the token may have changed during the request.
      if (isLoaded && this.isShareProfileAuthorityCurrent()) return true;
      platform.ui.toast({ title: '用户资料暂不可用，请稍后重试' });
      return false;
    },
    async loadPosterLearner(canvas: Canvas): Promise<PosterLearner> {
      // Name and addresses are copied before the wait, so one poster never mixes two profiles.
      const { shareProfileRequestGeneration: generation, shareProfileNickname: nickname } = this;
      const addresses = { avatar: this.shareProfileAvatar, frame: this.shareProfileAvatarFrame };
      const look = { initial: this.shareProfileAvatarText, ...(await loadPosterPictures(canvas, addresses)) };
      // A picture that failed for an older profile must not clear the address of a newer one.
      if (generation === this.shareProfileRequestGeneration) {
        // An address without a picture means that loading failed; without an address there was
        // nothing to load.
        if (addresses.avatar && !look.avatar) this.onShareProfileAvatarError();
        if (addresses.frame && !look.frame) this.onShareProfileAvatarFrameError();
      }
      // Draws nothing yet: the poster calls `drawAvatar` with its own place while it is drawn.
      return { nickname, drawAvatar: (...place) => drawShareAvatar(new Pen(canvas.context), look, ...place) };
    },
    /** The path of its picture; empty when none could be made, or when the profile on it is no longer the learner's. */
    async exportPoster<Name extends string>(poster: Poster<Name>): Promise<string> {
      // Noted before the first wait, so a profile change at any later step voids this poster.
      const generation = this.shareProfileRequestGeneration;
      try {
        const canvas = await this.posterCanvasOf(poster.size);
        const [learner, pictures] = await Promise.all([
          this.loadPosterLearner(canvas),
          loadPosterPictures(canvas, poster.pictures),
        ]);
        // A newer poster may be on the same canvas by now.
        if (!this.isShareProfileAuthorityCurrent(generation)) return '';
        poster.draw(new Pen(canvas.context), learner, pictures);
        const path = await exportPosterImage(canvas, poster.size);
        // Exporting takes time as well, so the finished picture is checked once more before its
        // path is given out.
        return this.isShareProfileAuthorityCurrent(generation) ? path : '';
      } catch {
        return '';
      }
    },
    async posterCanvasOf(size: PosterSize): Promise<Canvas> {
      this.posterSize = size;
      // The new size reaches the canvas element only with the next render; fetched earlier, the
      // canvas would still have the old measures.
      await this.$nextTick();
      const canvas = platform.media.canvas(this, CANVAS_ID);
      // Caught in `exportPoster`, which then returns an empty path.
      if (!canvas) throw new Error('poster_canvas_missing');
      return canvas;
    },
  },
});
