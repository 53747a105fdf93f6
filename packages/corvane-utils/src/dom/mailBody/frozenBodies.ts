import { getBodyFingerprint, rememberFrozenBodies } from '../../mailText/index.ts';
import { getItem, removeItem, setItem } from '../storage/localStorageItem.ts';

/** `opening` until the page has responded again, and `settling` until the body is probably harmless. */
type Progress = 'opening' | 'settling' | 'shown';

const suspicionsKey = 'frozen-mail-bodies';
/** Windows of the same kind share these. */
const getShownKey = () => `shown-mail-bodies:${location.pathname}`;
const getInterruptedKey = () => `interrupted-mail-bodies:${location.pathname}`;

/** Most bodies that freeze the page do so at once. */
const respondingMs = 2000;
/** A body that the page has shown for this long, and still responds, is probably harmless. */
const harmlessMs = 10_000;
/** From here on, a body is shown as text for good; before that, until the next start. */
const certainty = 2;
const maxSuspicions = 500;

const shown = new Map<string, Progress>();

function readRecord(key: string): Record<string, unknown> {
  const stored = getItem(key);
  const value = stored.isOk() ? stored.value : undefined;
  return typeof value === 'object' && value !== null ? { ...value } : {};
}

const storeShown = () => void setItem(getShownKey(), Object.fromEntries(shown));

/**
 * Returns the bodies that may have frozen the page when the application ended without notice. Of those
 * that it had responded with, it takes two such ends in a row: the system may have logged out just then.
 */
function findSuspects(leftOpen: [string, unknown][]): [string, unknown][] {
  const before = readRecord(getInterruptedKey());
  const interrupted = leftOpen.filter(([, progress]) => progress === 'settling');
  if (interrupted.length > 0) setItem(getInterruptedKey(), Object.fromEntries(interrupted));
  else removeItem(getInterruptedKey());
  return leftOpen.filter(
    ([fingerprint, progress]) =>
      progress === 'opening' || (progress === 'settling' && fingerprint in before),
  );
}

/**
 * Has the bodies shown as text that were open when the page last froze or crashed. Call it once,
 * when the page starts.
 */
export function restoreFrozenBodies(): void {
  const leftOpen = Object.entries(readRecord(getShownKey()));
  const suspicions = readRecord(suspicionsKey);
  // The main process reloads only pages that have crashed or that it had to end.
  const [navigation] = performance.getEntriesByType('navigation');
  const hasCrashed =
    navigation instanceof PerformanceNavigationTiming && navigation.type === 'reload';
  const suspects = hasCrashed ? leftOpen : findSuspects(leftOpen);
  for (const [fingerprint, progress] of suspects) {
    const weight = hasCrashed && progress !== 'shown' ? certainty : 1;
    suspicions[fingerprint] = Number(suspicions[fingerprint] ?? 0) + weight;
  }
  if (suspects.length > 0) {
    setItem(suspicionsKey, Object.fromEntries(Object.entries(suspicions).slice(-maxSuspicions)));
  }
  const certain = Object.keys(suspicions).filter((key) => Number(suspicions[key]) >= certainty);
  rememberFrozenBodies([...certain, ...suspects.map(([fingerprint]) => fingerprint)]);
  if (leftOpen.length > 0) removeItem(getShownKey());
  addEventListener('pagehide', () => removeItem(getShownKey()));
}

/** Call it before a body is rendered. Returns a function for when it is no longer shown. */
export function markBodyAsShown(html: string): () => void {
  const fingerprint = getBodyFingerprint(html);
  function note(progress: Progress): void {
    shown.set(fingerprint, progress);
    storeShown();
  }
  note('opening');
  const timers = [
    setTimeout(note, respondingMs, 'settling'),
    setTimeout(note, harmlessMs, 'shown'),
  ];
  return () => {
    for (const timer of timers) clearTimeout(timer);
    shown.delete(fingerprint);
    storeShown();
  };
}
