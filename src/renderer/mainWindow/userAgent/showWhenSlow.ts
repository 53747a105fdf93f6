import type { ReactNode } from 'react';
import type { UserAgent } from '#web/hooks/index.ts';

/** Most files take less time, and a toast for them would only flicker. */
const delayMs = 500;

/** Shows a loading toast unless it is stopped soon. The toast stays until its key is used again. */
export function showWhenSlow(
  message: UserAgent['message'],
  toast: { key: string; content: ReactNode },
): () => void {
  const timer = setTimeout(() => void message.loading({ ...toast, duration: 0 }), delayMs);
  return () => clearTimeout(timer);
}
