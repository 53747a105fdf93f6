import { useComponentToImperativeAPI } from 'corvane-component';
import { useEffect, useEffectEvent, useId, useLayoutEffect, useRef } from 'react';
import {
  type UserAgent,
  useOptionalCurrentTab,
  usePageDialogs,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export type Question = Parameters<UserAgent['confirm']>[0];

interface TabWaitProps {
  command: string;
  isAwaited: () => boolean;
  onFinish: () => void;
}

/** Waits until the user is in the tab around it. Elsewhere, a toast says which command waits. */
function TabWait({ command, isAwaited, onFinish }: TabWaitProps) {
  const { t } = useTranslation();
  const tab = useOptionalCurrentTab();
  const marker = useRef<HTMLSpanElement>(null);
  const panel = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    panel.current = marker.current?.closest<HTMLElement>('[role="tabpanel"]') ?? null;
    return () => {
      panel.current = null;
    };
  }, []);
  const { whenInUse } = usePageDialogs(panel, {
    id: useId(),
    describe: () => t('maillist.progress.operation.question', { actionDesc: command }),
    show: () => tab?.focus(),
  });
  const wait = useEffectEvent(() => void whenInUse({ isAwaited }).then(onFinish));
  useEffect(() => wait(), []);
  return <span ref={marker} hidden />;
}

/**
 * For questions that come some time after the click or key that led to them. They are asked in the tab that
 * renders `ctxHolder`, one after the other, and right away once it has closed.
 */
export function useTabQuestions() {
  const { confirm } = useUserAgent();
  const { show: whenInTab, ctxHolder } = useComponentToImperativeAPI(TabWait);
  const last = useRef<Promise<unknown>>(Promise.resolve());

  /**
   * `isAwaited` tells whether the user has pressed nothing since the command. The answer to a question counts
   * as a press, so that the next one takes no second click on the same button.
   */
  function ask(
    question: Question,
    command: string,
    isAwaited: () => boolean,
  ): ReturnType<typeof confirm> {
    const answer = last.current
      .then(() => whenInTab({ command, isAwaited }))
      .then(() => confirm(question));
    last.current = answer;
    return answer;
  }
  return { ask, ctxHolder };
}
