/*
 * Keeps the word at the top of a page in step with the server. Loading the page fills `word` from
 * the address and from a remembered header, and showing it asks the server unless `wordLoaded` is
 * set. A good answer replaces `word` and is remembered under the entry. Hiding the page clears
 * `wordLoaded`, so the next show asks again.
 */
import { defineComponent } from 'vue';
import { platform } from '../../platform/current';
import { dictionaryApi } from '../api/dictionaryApi';
import { tellSoundFailed } from '../utils/audio/tellSoundFailed';
import { wordAudioUrl } from '../utils/audio/wordAudioUrl';
import { buildFromDetail } from '../utils/dictionary/wordCard';
import { emptyHeader, headerOfCard, readWordHeader, rememberWordHeader } from '../utils/dictionary/wordHeader';
import { readToken } from '../utils/login/storedLogin';
import { idInAddress } from '../utils/records/positiveId';
import { decodeText } from '../utils/text/decodeText';
import { sinceStarred } from '../utils/wordbook/wordStar';
import { oneSoundMixin } from './oneSoundMixin';

/** What the pages about a word share: the word at their top, which `WordSubPage` shows and which can be heard. */
export const wordSubPageMixin = defineComponent({
  mixins: [oneSoundMixin],
  data: () => ({
    entryId: 0,
    word: { ...emptyHeader },
    /** `word` is what the server says now, and not only what the address does. */
    wordLoaded: false,
  }),
  onLoad({ word, id, entry_pos_id }) {
    this.entryId = idInAddress(id);
    const entryPosId = idInAddress(entry_pos_id);
    const known = readWordHeader(this.entryId, entryPosId);
    // Later spreads win: a remembered header replaces the `entryPosId` of the address, but the
    // word written in the address beats the remembered one.
    const header = { ...emptyHeader, entryPosId, ...known, word: decodeText(word) || (known?.word ?? '') };
    this.word = sinceStarred(this.entryId, header);
    // With a remembered header the first show sends no request.
    this.wordLoaded = known !== null;
  },
  onShow() {
    void this.loadWord();
  },
  /** The folder picker may take the word out of the favourites meanwhile. */
  onHide() {
    this.wordLoaded = false;
  },
  methods: {
    async loadWord(): Promise<void> {
      const { entryId, word } = this;
      if (!entryId || this.wordLoaded) return;
      const token = readToken(platform.storage);
      try {
        const { data } = await dictionaryApi.getEntryDetail(entryId, { entry_pos_id: word.entryPosId || null });
        // An answer that arrives after the login has changed is dropped, and `wordLoaded` stays
        // false for the next show.
        if (readToken(platform.storage) !== token) return;
        const header = headerOfCard(buildFromDetail(data, entryId));
        // The word already on the page stays; the server's spelling only fills an empty one.
        this.word = sinceStarred(entryId, { ...header, word: word.word || header.word });
        this.wordLoaded = true;
        rememberWordHeader(entryId, this.word);
      } catch (error) {
        console.error(`[${this.$options.name}] loadWord 失败`, error);
      }
    },
    playWord() {
      this.$haptic.light();
      const { word, kana } = this.word;
      if (!word) return;
      this.playSound(wordAudioUrl({ ...this.word, entryId: this.entryId }, kana || word)).on('error', tellSoundFailed);
    },
  },
});
