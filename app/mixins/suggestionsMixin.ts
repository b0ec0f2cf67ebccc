import { defineComponent, markRaw } from 'vue';
import { platform } from '../../platform/current';
import { dictionaryApi } from '../api/dictionaryApi';
import { Latest } from '../utils/async/latest';
import { currentLookupIdentity } from '../utils/dictionary/lookup/aiPreviewCache';
import { createDictionaryLookup, type LookupQueryType } from '../utils/dictionary/lookup/lookup';
import { buildWordDetailUrl, type DictionaryHit } from '../utils/dictionary/lookup/lookupHit';
import { mergeDictionaryHits } from '../utils/dictionary/lookup/mergeHits';
import { pageOpenFailed } from '../utils/navigation/pageOpenFailed';

/** Finds words while the learner types. A page may say in which direction to look, how much to list and how a result opens: all are here to be replaced. */
export const suggestionsMixin = defineComponent({
  data: () => ({
    dictionaryLookup: markRaw(createDictionaryLookup(dictionaryApi)),
    keyword: '',
    suggestList: [] as DictionaryHit[],
    /** How many there are for the keyword, listed or not. */
    suggestTotal: 0,
    suggestPage: 1,
    loadingSuggest: false,
    aiSuggestLoading: false,
    aiSuggestError: false,
    suggestGuesses: false,
    /** For whom the last search was. */
    suggestIdentity: '',
    suggestSeq: new Latest({ anyLogin: true }),
    /** The page was left before its search had an answer. */
    suggestInterrupted: false,
  }),
  computed: {
    searchText(): string {
      return this.keyword.trim();
    },
    hasMoreSuggest(): boolean {
      return this.suggestTotal > this.suggestList.length;
    },
    suggestQueryType(): LookupQueryType {
      return 'auto';
    },
    suggestPageSize(): number {
      return 10;
    },
  },
  onShow() {
    const isForAnother = currentLookupIdentity() !== this.suggestIdentity;
    if (isForAnother) this.resetSuggest();
    if (isForAnother || this.suggestInterrupted) void this.loadSuggest();
    this.suggestInterrupted = false;
  },
  onHide() {
    this.suggestInterrupted = this.loadingSuggest || this.aiSuggestLoading;
    this.stopSuggest();
  },
  onUnload() {
    this.stopSuggest();
  },
  methods: {
    openResult(url: string) {
      platform.nav.push(url).catch(pageOpenFailed);
    },
    /** Every change searches: there is no waiting for the end of a word. */
    onInput(text: string) {
      this.keyword = text;
      if (this.searchText) void this.loadSuggest();
      else this.resetSuggest();
    },
    clearKeyword() {
      this.$haptic.light();
      this.onInput('');
    },
    confirmSearch() {
      this.$haptic.light();
      void this.loadSuggest();
    },
    /** Looks the keyword up, or its next page behind `base`. What is listed stays until there is an answer, so that nothing flickers. */
    async loadSuggest(base: DictionaryHit[] = []): Promise<void> {
      const text = this.searchText;
      if (!text) return;
      this.suggestPage = base.length > 0 ? this.suggestPage + 1 : 1;
      const isNewest = this.suggestSeq.begin();
      this.suggestIdentity = currentLookupIdentity();
      this.loadingSuggest = true;
      this.aiSuggestError = false;

      await this.dictionaryLookup.search({
        q: text,
        queryType: this.suggestQueryType,
        page: this.suggestPage,
        pageSize: this.suggestPageSize,
        onResults: ({ list, total, aiLoading = false, aiError = false, isGuess = false }) => {
          if (!isNewest() || text !== this.searchText) return;
          if (base.length > 0 && aiError) {
            // The page behind those listed could not be had: it can be asked for again.
            this.suggestPage -= 1;
            this.loadingSuggest = false;
            return;
          }
          this.suggestList = mergeDictionaryHits(base, list);
          // The total counts a word twice that both directions know: only a page that isn't full tells surely that nothing follows.
          const isLastPage = list.length < this.suggestPageSize;
          const proposals = base.filter(({ temporary }) => temporary).length;
          this.suggestTotal = isLastPage ? this.suggestList.length : total + proposals;
          this.loadingSuggest = false;
          this.aiSuggestLoading = aiLoading;
          this.aiSuggestError = aiError;
          this.suggestGuesses = base.length > 0 ? this.suggestGuesses : isGuess;
        },
      });
      if (isNewest()) this.loadingSuggest = false;
    },
    loadMoreSuggest() {
      this.$haptic.light();
      if (this.loadingSuggest || this.aiSuggestLoading || !this.hasMoreSuggest) return;
      void this.loadSuggest(this.suggestList);
    },
    stopSuggest() {
      this.dictionaryLookup.cancel();
      this.suggestSeq.drop();
      this.loadingSuggest = false;
      this.aiSuggestLoading = false;
    },
    resetSuggest() {
      this.stopSuggest();
      this.aiSuggestError = false;
      this.suggestList = [];
      this.suggestTotal = 0;
      this.suggestPage = 1;
    },
    goSuggestDetail(hit: DictionaryHit) {
      this.$haptic.light();
      const url = buildWordDetailUrl(hit);
      if (url) {
        this.openResult(url);
        return;
      }
      this.resetSuggest();
      platform.ui.toast({ title: '临时结果已失效，请重新搜索' });
    },
  },
});
