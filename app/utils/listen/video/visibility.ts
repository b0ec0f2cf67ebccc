/** Whether the learner can see a page. Every deferred step asks again when its time has come. */
export class Visibility {
  pageHidden = false;
  /** Marked on iOS only, where full screen must be undone around it. */
  appHidden = false;
  /** Another page lies over it. */
  routeHidden = false;
  disposed = false;

  get isVisible(): boolean {
    return !this.pageHidden && !this.appHidden && !this.disposed;
  }
}
