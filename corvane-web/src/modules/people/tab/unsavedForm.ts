import { createContext, use, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { PeopleTabState } from '../peopleTabConfig.ts';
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

/** Whether the detail column, and with it a form, stays as it is. */
export function hasSameDetail(one: PeopleTabState, other: PeopleTabState): boolean {
  const fields = ['navType', 'detailId', 'extraInfo'] as const;
  return fields.every((field) => one[field] === other[field]);
}

/** Keeps the changes in a form from being lost by a click elsewhere, or by going back. */
export function useUnsavedFormGuard({
  tabState,
  replaceState,
}: {
  tabState: PeopleTabState;
  replaceState: (state: PeopleTabState) => void;
}) {
  const { t } = useTranslation();
  const { confirm, markUnsavedDraft } = useUserAgent();
  const mark = useRef<{ remove?: () => void }>(undefined);
  const isAsking = useRef(false);
  const [isUnsaved, setIsUnsaved] = useState(false);
  const unsavedForm = useMemo(
    (): UnsavedForm => ({
      markChanged() {
        mark.current ??= { remove: markUnsavedDraft?.() };
        setIsUnsaved(true);
      },
      clear() {
        mark.current?.remove?.();
        mark.current = undefined;
        setIsUnsaved(false);
      },
    }),
    [markUnsavedDraft],
  );

  async function askBefore(leave: () => void, stay?: () => void): Promise<void> {
    if (isAsking.current) return;
    isAsking.current = true;
    const { isConfirmed } = await confirm({
      title: t('people.unsaved.title'),
      content: t('people.unsaved.content'),
      okText: t('people.unsaved.discard'),
      cancelText: t('people.unsaved.keep'),
    });
    isAsking.current = false;
    if (!isConfirmed) return stay?.();
    unsavedForm.clear();
    leave();
  }

  // The history, or another tab, can also move this one on. The form then stays until the answer.
  const [shownState, setShownState] = useState(tabState);
  const isMoved = isUnsaved && !hasSameDetail(shownState, tabState);
  if (!isMoved && shownState !== tabState) setShownState(tabState);
  const askAfterMove = useEffectEvent(() => {
    const stay = () => replaceState(shownState);
    if (mark.current) void askBefore(() => undefined, stay);
  });
  useEffect(() => {
    if (isMoved) askAfterMove();
  }, [isMoved]);

  return {
    shownState: isMoved ? shownState : tabState,
    unsavedForm,
    hasUnsavedForm: () => mark.current !== undefined,
    /** Leaves at once, or after the user has agreed to lose their changes. */
    leaveForm(leave: () => void): void {
      if (mark.current) void askBefore(leave);
      else leave();
    },
  };
}
