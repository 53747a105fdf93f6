import type { Composer } from '../tabs/composeWindows.ts';

// A composer can outlive its page and move between windows, so none of this is component state.
const runningSends = new WeakMap<Composer, Promise<unknown>>();
const bodyWriters = new WeakMap<Composer, () => Promise<unknown>>();
const arrivingTexts = new WeakMap<Composer, Promise<unknown>>();
const detachedComposers = new WeakSet<Composer>();

/** Runs a send, including its waits and questions, unless one is already running. */
export async function runExclusiveSend(composer: Composer, send: () => Promise<void>) {
  if (runningSends.has(composer) || !composer.isActive) return;
  const running = send();
  runningSends.set(composer, running);
  try {
    await running;
  } finally {
    runningSends.delete(composer);
  }
}

export const isSendRunning = (composer: Composer) => runningSends.has(composer);

/** For text that is written into a composer later: one that closes meanwhile waits for it. */
export function expectText(composer: Composer, arrival: Promise<unknown>): void {
  arrivingTexts.set(composer, arrival);
  void arrival.finally(() => arrivingTexts.delete(composer));
}

/** Disposes of a composer after its page's last save has started and a running send has ended. */
export async function disposeComposer(composer: Composer): Promise<void> {
  const arrivingText = arrivingTexts.get(composer);
  await Promise.allSettled([runningSends.get(composer), arrivingText]);
  // The page had nothing to ask about when it closed.
  if (arrivingText && composer.hasUnsavedChanges()) {
    void composer.saveDraft({ ignoreUnreadyAttachments: true });
  }
  composer.dispose();
}

/** Notes how the page that shows a composer writes its body into it. Returns an unregister function. */
export function registerBodyWriter(composer: Composer, write: () => Promise<unknown>): () => void {
  bodyWriters.set(composer, write);
  return () => {
    if (bodyWriters.get(composer) === write) bodyWriters.delete(composer);
  };
}

/**
 * Await this before moving a tab's composer to another window: it writes the editor's body into
 * the composer, and keeps the composer alive when the tab is removed. Resolves to false if the move
 * isn't awaited any more, since pictures that upload can take long.
 */
export async function detachComposerFromTab(
  composer: Composer,
  isAwaited: () => boolean,
): Promise<boolean> {
  await bodyWriters.get(composer)?.();
  if (isAwaited()) detachedComposers.add(composer);
  return isAwaited();
}

export function releaseComposerOfClosedTab(composer: Composer): void {
  if (!detachedComposers.delete(composer)) void disposeComposer(composer);
}
