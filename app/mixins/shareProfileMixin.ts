/*
 * Keeps the learner's name, picture and frame ready for a sheet that draws its own poster, and
 * draws the avatar onto a context the sheet supplies. Loading, dropping and checking share one
 * generation counter and the token the profile was fetched under. A sheet awaits
 * `ensureShareProfileAuthority` first and may later pass the generation it started with to
 * `isShareProfileAuthorityCurrent`, to learn whether its work still holds.
 */
import { defineComponent } from 'vue';
import { platform } from '../../platform/current';
import { readToken } from '../utils/login/storedLogin';
import { type DrawnImage, drawShareAvatar } from '../utils/share/drawShareAvatar';
import { fetchShareProfile } from '../utils/share/shareProfile';

/** What the mixin asks of its sheet. */
export interface ShareProfileHost {
  visible: boolean;
}

const noProfile = () => ({
  shareProfileNickname: '',
  shareProfileAvatar: '',
  shareProfileAvatarFrame: '',
  shareProfileRevision: 0,
  /** The token of the login that the profile belongs to. */
  shareProfileIdentity: '',
  shareProfileReady: false,
});

/** Name and picture of the learner for a share poster, always those of now: a changed profile or login makes older ones void. */
export const shareProfileMixin = defineComponent({
  data: () => ({ ...noProfile(), shareProfileLoading: false, shareProfileRequestGeneration: 0 }),
  computed: {
    shareProfileAvatarText(): string {
      // Spreading splits by code points, so an emoji at the start isn't cut in half as `[0]` on
      // the string would do. ' 小林' gives '小', a blank name gives ''.
      return [...this.shareProfileNickname.trim()][0] ?? '';
    },
  },
  mounted() {
    platform.events.on('user-profile-updated', this.onShareProfileUpdated);
  },
  beforeUnmount() {
    // Vue binds a method once for each instance, so this is the same function that `mounted`
    // registered.
    platform.events.off('user-profile-updated', this.onShareProfileUpdated);
    this.dropShareProfile();
  },
  methods: {
    onShareProfileUpdated() {
      this.dropShareProfile();
      // The cast goes round the type check: a sheet without `visible` would compile, yet never
      // reload here.
      if ((this as unknown as ShareProfileHost).visible) void this.loadShareProfileAuthority();
    },
    /** Also what is still on its way. */
    dropShareProfile() {
      // Makes each request under way outdated; its answer then fails `isNewest` and is thrown
      // away.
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
      const generation = this.shareProfileRequestGeneration;
      const isNewest = () => this.shareProfileRequestGeneration === generation;
      this.shareProfileLoading = true;
      try {
        // Belongs before the request. Read afterwards, a login changed in between would put the
        // old learner's profile under the new token.
        const token = readToken(platform.storage);
        const { nickname, avatar, avatarFrame, revision } = await fetchShareProfile();
        // Checked before the first field is written, so an overtaken answer leaves no trace.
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
        // After a drop or a newer load the flag is no longer this call's to clear.
        if (isNewest()) this.shareProfileLoading = false;
      }
    },
    isShareProfileAuthorityCurrent(generation?: number): boolean {
      // The token is read from storage at each call, so a logout or another login voids the
      // profile without an event.
      return (
        this.shareProfileReady &&
        (generation ?? this.shareProfileRequestGeneration) === this.shareProfileRequestGeneration &&
        this.shareProfileIdentity !== '' &&
        this.shareProfileIdentity === readToken(platform.storage)
      );
    },
    onShareProfileAvatarError() {
      // A failed picture costs just its address as long as the profile holds; an outdated profile
      // is emptied whole.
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
      // Reached after a failure too, since loading reports it as `false` and doesn't throw.
      platform.ui.hideLoading();
      if (isLoaded && this.isShareProfileAuthorityCurrent()) return true;
      platform.ui.toast({ title: '用户资料暂不可用，请稍后重试' });
      return false;
    },
    drawShareProfileAvatar(
      context: CanvasRenderingContext2D,
      avatar: DrawnImage | null,
      x: number,
      y: number,
      size: number,
      frame: DrawnImage | null = null,
    ) {
      // The initial always goes along, also when `avatar` is null and there is no picture to draw.
      drawShareAvatar(context, avatar, x, y, size, this.shareProfileAvatarText, frame);
    },
  },
});
