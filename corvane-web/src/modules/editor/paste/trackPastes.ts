import type { EditorContext } from '../core/editorContext.ts';

/** A paste that failed must not hold up a send for ever. */
const longestPasteMs = 30_000;

/**
 * The core reads the clipboard before it applies a paste, which takes a second for a large picture.
 * Whoever waits for uploads waits for that too, or a mail sent meanwhile would lack the paste.
 */
export function trackPastes({
  root,
  signal,
  uploads,
  onPluginEvent,
}: Pick<EditorContext, 'root' | 'signal' | 'uploads' | 'onPluginEvent'>): void {
  const running = new Set<() => void>();
  const onPaste = ({ defaultPrevented }: Event) => {
    // Pictures and files have been taken over.
    if (defaultPrevented) return;
    const { promise, resolve } = Promise.withResolvers<void>();
    uploads.add(promise);
    running.add(resolve);
    setTimeout(() => {
      running.delete(resolve);
      resolve();
    }, longestPasteMs);
  };
  // Before the core, which applies an empty clipboard at once.
  root.addEventListener('paste', onPaste, { capture: true, signal });
  signal.addEventListener('abort', () => {
    for (const resolve of running) resolve();
  });
  onPluginEvent((event) => {
    const [oldest] = event.eventType === 'beforePaste' ? running : [];
    if (!oldest) return;
    running.delete(oldest);
    // By then the paste is applied, and the uploads of its pictures have begun.
    setTimeout(oldest);
  });
}
