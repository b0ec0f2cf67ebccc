import { defineComponent, markRaw } from 'vue';
import { platform } from '../../platform/current';
import type { AudioContext } from '../../platform/platform';
import { dictionaryApi } from '../api/dictionaryApi';
import { createWordAudioContext, releaseWordAudioContext } from '../utils/audio/wordAudioContext';
import { wordAudioUrl } from '../utils/audio/wordAudioUrl';
import { buildFromDetail } from '../utils/dictionary/wordCard';
import { emptyHeader, headerOfCard, readWordHeader, rememberWordHeader } from '../utils/dictionary/wordHeader';
import { readToken } from '../utils/login/storedLogin';
import { idInAddress } from '../utils/records/positiveId';
import { decodeText } from '../utils/text/decodeText';

/** What the pages about a word share: the word at their top, which `WordSubPage` shows, and one sound at a time. */
export const wordSubPageMixin = defineComponent({
  data: () => ({
    entryId: 0,
    word: { ...emptyHeader },
    audioCtx: null as AudioContext | null,
    /** The recording that is heard; 0 for the word itself, and in silence. */
    playingId: 0,
  }),
  onLoad({ word, id, entry_pos_id }) {
    this.entryId = idInAddress(id);
    const entryPosId = idInAddress(entry_pos_id);
    const known = readWordHeader(this.entryId, entryPosId);
    this.word = { ...emptyHeader, entryPosId, ...known, word: decodeText(word) || (known?.word ?? '') };
    if (!known) void this.loadWord();
  },
  onHide() {
    this.killAudio();
  },
  onUnload() {
    this.killAudio();
  },
  methods: {
    async loadWord(): Promise<void> {
      const { entryId, word } = this;
      if (!entryId) return;
      const token = readToken(platform.storage);
      try {
        const { data } = await dictionaryApi.getEntryDetail(entryId, { entry_pos_id: word.entryPosId || null });
        if (readToken(platform.storage) !== token) return;
        const header = headerOfCard(buildFromDetail(data, entryId));
        this.word = { ...header, word: word.word || header.word };
        rememberWordHeader(entryId, this.word);
      } catch (error) {
        console.error(`[${this.$options.name}] loadWord 失败`, error);
      }
    },
    playWord() {
      this.$haptic.light();
      const { word, kana } = this.word;
      if (word) this.playSound(wordAudioUrl({ ...this.word, entryId: this.entryId }, kana || word));
    },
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
