import { createContext, use, useEffect, useMemo, useRef } from 'react';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Navigate } from './peopleRoute.ts';

interface UnsavedForm {
  markChanged: () => void;
  clear: () => void;
}

/** The tab shows at most one form at a time. */
export const UnsavedFormContext = createContext<UnsavedForm>({
  markChanged: () => undefined,
  clear: () => undefined,
});

/** Returns a function for the form to call after each change by the user. */
export function useMarkChanged(): () => void {
  const { markChanged, clear } = use(UnsavedFormContext);
  useEffect(() => clear, [clear]);
  return markChanged;
}

/** For a form that was saved or cancelled: leaves it without a question. */
export function useLeaveForm(navigate: Navigate): Navigate {
  const { clear } = use(UnsavedFormContext);
  return (place) => {
    clear();
    navigate(place);
  };
}

/** Keeps the changes in a form from being lost by a click elsewhere. */
export function useUnsavedFormGuard() {
  const { t } = useTranslation();
  const { confirm, markUnsavedDraft } = useUserAgent();
  const mark = useRef<{ remove?: () => void }>(undefined);
  const isAsking = useRef(false);
  const unsavedForm = useMemo(
    (): UnsavedForm => ({
      markChanged() {
        mark.current ??= { remove: markUnsavedDraft?.() };
      },
      clear() {
        mark.current?.remove?.();
        mark.current = undefined;
      },
    }),
    [markUnsavedDraft],
  );

  async function askBefore(leave: () => void): Promise<void> {
    if (isAsking.current) return;
    isAsking.current = true;
    const { isConfirmed } = await confirm({
      title: t('people.unsaved.title'),
      content: t('people.unsaved.content'),
      okText: t('people.unsaved.discard'),
      cancelText: t('people.unsaved.keep'),
    });
    isAsking.current = false;
    if (!isConfirmed) return;
    unsavedForm.clear();
    leave();
  }

  return {
    unsavedForm,
    hasUnsavedForm: () => mark.current !== undefined,
    /** Leaves at once, or after the user has agreed to lose their changes. */
    leaveForm(leave: () => void): void {
      if (mark.current) void askBefore(leave);
      else leave();
    },
  };
}
