import { useCallback, useLayoutEffect } from 'react';

export type BodyReadiness = { sourceBody: string | undefined } & (
  | { status: 'pending' | 'ready' }
  | { status: 'unavailable'; reason: 'body_blocked' | 'body_absent' }
);

/** Reports how far the body is. Returns the callback for the renderer to call once it has shown it. */
export function useOriginalBodyReady(
  onBodyReadinessChange: ((readiness: BodyReadiness) => void) | undefined,
  sourceBody: string | undefined,
  blocked: boolean,
  transformReady: boolean,
  renderedBody: string | undefined,
): () => void {
  useLayoutEffect(() => {
    if (blocked || sourceBody === undefined) {
      const reason = blocked ? 'body_blocked' : 'body_absent';
      onBodyReadinessChange?.({ status: 'unavailable', sourceBody, reason });
    } else if (!transformReady || renderedBody === undefined) {
      onBodyReadinessChange?.({ status: 'pending', sourceBody });
    }
  }, [onBodyReadinessChange, sourceBody, blocked, transformReady, renderedBody]);

  return useCallback(() => {
    if (sourceBody !== undefined && !blocked && transformReady) {
      onBodyReadinessChange?.({ status: 'ready', sourceBody });
    }
  }, [onBodyReadinessChange, sourceBody, blocked, transformReady]);
}
