import type { ComposeMailData, ComposeMailValue, MailDetail } from 'corvane-core-sdk';
import { joinSubscriptions, type ReadonlyObservable } from 'corvane-utils';
import { useCallback, useMemo, useSyncExternalStore } from 'react';
import type { Composer } from '../tabs/composeWindows.ts';

/** Without what changes many times a second, and would render the whole page each time. */
type ComposePageValue = Omit<ComposeMailValue, 'mailData'> & {
  mailData: Omit<ComposeMailData, 'subject'>;
};

const hasChanged = <Value extends object>(last: Value, next: Value, ignored: (keyof Value)[]) =>
  Object.entries(next).some(
    ([key, value]) => !ignored.some((each) => each === key) && Reflect.get(last, key) !== value,
  );

/** Whether the two values differ in more than what is being typed and how far the uploads are. */
function concernsPage(last: ComposeMailValue, next: ComposeMailValue): boolean {
  return (
    hasChanged(last, next, [
      'attachments',
      'attachmentsPayload',
      'mailData',
      'unfinishedRecipients',
    ]) ||
    hasChanged(last.mailData, next.mailData, ['subject']) ||
    next.attachments.length !== last.attachments.length ||
    next.attachments.some(({ id, status, error, payload }, index) => {
      const before = last.attachments[index];
      return (
        before?.id !== id ||
        before.status !== status ||
        before.error !== error ||
        before.payload !== payload
      );
    })
  );
}

const useSubscribe = (composer: Composer) =>
  useCallback((onChange: () => void) => composer.onUpdate(onChange), [composer]);

/** Renders synchronously on every update that concerns the page, as the send lock needs. */
export function useComposerValue(composer: Composer): ComposePageValue {
  const getValue = useMemo(() => {
    let last = composer.value;
    return () => {
      const next = composer.value;
      if (next !== last && concernsPage(last, next)) last = next;
      return last;
    };
  }, [composer]);
  return useSyncExternalStore(useSubscribe(composer), getValue);
}

/** Whether the composer, the editor with its body or a prompt beside it holds what no draft has yet. */
export function useIsUnsaved(composer: Composer, isBodyDirty: ReadonlyObservable<boolean>) {
  const subscribe = useCallback(
    (onChange: () => void) =>
      joinSubscriptions(composer.onUpdate(onChange), isBodyDirty.subscribe(onChange)),
    [composer, isBodyDirty],
  );
  return useSyncExternalStore(
    subscribe,
    () =>
      composer.isActive &&
      (isBodyDirty.getValue() || composer.hasUnsavedChanges() || composer.hasUnsavedPrompt),
  );
}

export function useComposerSubject(composer: Composer): string {
  return useSyncExternalStore(useSubscribe(composer), () => composer.value.mailData.subject);
}

/** The mail that is replied to, once it has loaded. */
export function useRepliedMail(composer: Composer): MailDetail | undefined {
  return useSyncExternalStore(useSubscribe(composer), () => composer.getRepliedMailDetail());
}
