import { defineComponent } from 'vue';
import type { ApiEnvelope } from '../../contract/envelope';
import { platform } from '../../platform/current';
import { Latest } from '../utils/async/latest';
import { readToken } from '../utils/login/storedLogin';
import { dropRequests, type PagedList } from '../utils/lists/pagedList';
import { leftToPage } from './leftToPage';

interface DeletableComment {
  id: number;
  /** The server's word, given to the login for which the comments were loaded. */
  canDelete: boolean;
}

/** What the mixin asks of its page. */
export interface CommentsHost {
  comments: PagedList<DeletableComment>;
  /** Loads the comments from their first page on. */
  reloadComments(): unknown;
}

/**
 * Lets learners delete what they wrote. Between their tap, their answer and the server's, somebody else can log in or the page can go: what
 * was asked before such a moment has no effect after it. The page shows the confirm dialog.
 */
export const commentDeletionMixin = defineComponent({
  data: () => ({
    /** The login for which the comments were loaded. */
    commentsAuthToken: readToken(platform.storage),
    /** Dropped whenever that login, or the page, ends. */
    commentDeleteFence: new Latest({ anyLogin: true }),
    /** The comment that is being deleted; 0 for none. */
    deletingCommentId: 0,
  }),
  computed: {
    /** Every page gives itself. */
    commentsHost: (): CommentsHost => leftToPage('commentsHost'),
  },
  onShow() {
    const token = readToken(platform.storage);
    if (token === this.commentsAuthToken) return;
    this.commentsAuthToken = token;
    this.commentDeleteFence.drop();
    this.commentsHost.comments.rows = [];
    this.commentsHost.reloadComments();
  },
  onUnload() {
    this.commentDeleteFence.drop();
    dropRequests(this.commentsHost.comments);
  },
  methods: {
    canDeleteComment({ canDelete }: DeletableComment): boolean {
      const { commentsAuthToken: token } = this;
      return canDelete && token !== '' && readToken(platform.storage) === token;
    },
    /** `onDeleted` takes the comment off the screen. */
    async confirmDeleteComment(
      comment: DeletableComment,
      deleteRequest: (id: number) => Promise<ApiEnvelope>,
      onDeleted: (answer: ApiEnvelope) => void,
    ): Promise<void> {
      if (!this.canDeleteComment(comment) || this.deletingCommentId) return;
      const isSameVisit = this.commentDeleteFence.join();
      const isCurrent = () => isSameVisit() && this.canDeleteComment(comment);
      const { confirm } = await this.confirmDlgOpen({
        title: '删除评论',
        content: '确认删除这条评论？',
        confirmText: '删除',
        confirmColor: '#dc2626',
      });
      if (!confirm || !isCurrent()) return;

      this.deletingCommentId = comment.id;
      // A page that was asked for before would bring the comment back.
      dropRequests(this.commentsHost.comments);
      try {
        const answer = await deleteRequest(comment.id);
        if (!isCurrent()) return;
        onDeleted(answer);
        platform.ui.toast({ title: '已删除' });
      } catch {
        if (isCurrent()) platform.ui.toast({ title: '删除失败，请重试' });
      } finally {
        this.deletingCommentId = 0;
      }
    },
  },
});
