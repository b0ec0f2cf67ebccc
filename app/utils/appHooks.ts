type Hook = () => void;

/** What pages with a recording or a playing sound want done when the app goes to the background, and when it comes back. */
export const appHideHooks = new Set<Hook>();
export const appShowHooks = new Set<Hook>();

/** Answers with the way to take both back. */
export function registerAppHideShowHooks(hide: Hook, show?: Hook): () => void {
  appHideHooks.add(hide);
  if (show) appShowHooks.add(show);
  return () => {
    appHideHooks.delete(hide);
    if (show) appShowHooks.delete(show);
  };
}

/** One hook that fails does not keep the next from running. */
export function runAppHooks(hooks: Iterable<Hook>): void {
  for (const hook of [...hooks]) {
    try {
      hook();
    } catch (error) {
      console.error('[appHooks] a hook failed', error);
    }
  }
}
