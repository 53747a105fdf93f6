type Listener = () => boolean;

const listeners = new Map<string, Set<Listener>>();

/** Calls `open` when the digest of a mail is requested. It returns whether it could show it. */
export function onDigestRequested(mailId: string, open: Listener): () => void {
  const forMail = listeners.get(mailId) ?? new Set();
  listeners.set(mailId, forMail.add(open));
  return () => {
    forMail.delete(open);
    if (forMail.size === 0) listeners.delete(mailId);
  };
}

/**
 * Opens the digest above the mail where the user sees it, which a hidden tab may show as well.
 * Returns false for a mail without a digest.
 */
export const requestDigest = (mailId: string): boolean =>
  [...(listeners.get(mailId) ?? [])].some((open) => open());
