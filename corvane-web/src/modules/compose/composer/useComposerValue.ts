import type { ComposeMailValue } from 'corvane-core-sdk';
import { useCallback, useMemo, useSyncExternalStore } from 'react';
import type { Composer } from '../tabs/composeWindows.ts';

/** Whether the two values differ in nothing but how far the running uploads have come. */
function differsInProgressOnly(last: ComposeMailValue, next: ComposeMailValue): boolean {
  const { attachments, attachmentsPayload: _, ...others } = next;
  return (
    attachments.length === last.attachments.length &&
    attachments.every(({ id, status, error, payload }, index) => {
      const before = last.attachments[index];
      return (
        before?.id === id &&
        before.status === status &&
        before.error === error &&
        before.payload === payload
      );
    }) &&
    Object.entries(others).every(([key, value]) => Reflect.get(last, key) === value)
  );
}

/**
 * Renders synchronously on every update, as controlled inputs and the send lock need. The progress
 * of uploads is no update: it would render the whole page many times a second.
 */
export function useComposerValue(composer: Composer): ComposeMailValue {
  const subscribe = useCallback((onChange: () => void) => composer.onUpdate(onChange), [composer]);
  const getValue = useMemo(() => {
    let last = composer.value;
    return () => {
      const next = composer.value;
      if (next !== last && !differsInProgressOnly(last, next)) last = next;
      return last;
    };
  }, [composer]);
  return useSyncExternalStore(subscribe, getValue);
}

/** The attachments with the progress of their uploads. */
export function useComposerAttachments(composer: Composer): ComposeMailValue['attachments'] {
  const subscribe = useCallback((onChange: () => void) => composer.onUpdate(onChange), [composer]);
  return useSyncExternalStore(subscribe, () => composer.value.attachments);
}
