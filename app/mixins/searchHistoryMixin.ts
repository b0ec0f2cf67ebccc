import { defineComponent } from 'vue';
import type { SearchHistoryRow } from '../../contract/dictionary';
import { platform } from '../../platform/current';
import { searchHistoryApi } from '../api/searchHistoryApi';
import { Load } from '../utils/async/load';
import { readSearchHistory, type SearchHistoryItem } from '../utils/dictionary/lookup/searchHistory';
import { readToken } from '../utils/login/storedLogin';
import { recordOf } from '../utils/records/fields';

/** What the learner has looked up, for the pages that look words up. The page shows the confirm dialog; the log knows it by `area`. */
export const searchHistoryMixin = (area: string) =>
  defineComponent({
    data: () => ({
      history: [] as SearchHistoryItem[],
      historyLoad: new Load({ logAs: `[${area}] loadHistory 失败` }),
    }),
    methods: {
      async loadHistory(): Promise<void> {
        if (!readToken(platform.storage)) {
          this.historyLoad.drop();
          this.history = [];
          return;
        }
        const outcome = await this.historyLoad.run(
          () => searchHistoryApi.history({ page: 1, page_size: 20 }),
          ({ data }) => (this.history = readSearchHistory(recordOf<{ list: SearchHistoryRow[] }>(data).list)),
        );
        if (outcome === 'failed') this.history = [];
      },
      /** The line is gone for the learner, whatever the server says. */
      delHistory(item: SearchHistoryItem) {
        this.$haptic.light();
        this.history = this.history.filter((one) => one !== item);
        if (item.id) searchHistoryApi.historyDelete({ id: item.id }).catch(() => {});
      },
      async clearHistory(): Promise<void> {
        this.$haptic.light();
        if (this.history.length === 0) return;
        const { confirm } = await this.confirmDlgOpen({
          title: '清空搜索历史',
          content: '是否清空搜索历史？',
          confirmText: '清空',
          cancelText: '取消',
        });
        if (!confirm) return;
        try {
          await searchHistoryApi.historyClear();
          this.history = [];
        } catch {
          // The request layer has told why; the list still stands.
        }
      },
    },
  });
