import {
  RefreshNative20Icon,
  refuseFirstClicks,
  Stop20Icon,
  useRunningFn,
} from 'corvane-component';
import { type ReactNode, Suspense, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { HiddenStatus } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { RewriteOption, WritingFeed, WritingFeedValue } from '#web/service/assistant/index.ts';
import { autoLogTarget } from '#web/service/tracking/index.ts';
import { describeAssistantError } from '../streams/assistantErrors.ts';
import { AiPanelPagination } from './AiPanelPagination.tsx';
import { AutoScrollContainer } from './AutoScrollContainer.tsx';
import { LazyAnswerText, loadAnswerView } from './loadAnswerView.ts';
import { rewriteOptionsToMenuItems } from './menuItems.tsx';
import { PanelMenu } from './PanelMenu.tsx';
import { PromptDisplay } from './PromptDisplay.tsx';
import {
  ActionButton,
  ActionLine,
  AnswerArea,
  Caption,
  Notice,
  PrimaryButton,
} from './panelStyles.ts';
import type { AiAnswer, AiOperation, HostAction } from './types.ts';
import type { useAiOperationsQueue } from './useAiOperationsQueue.ts';

async function toAiAnswer(markdown: string): Promise<AiAnswer> {
  const { renderMarkdownToSanitizedHtml } = await loadAnswerView();
  const html = renderMarkdownToSanitizedHtml(markdown);
  return html.isOk()
    ? { content: html.value, contentType: 'html' }
    : { content: markdown, contentType: 'text' };
}

interface AnswerViewProps {
  operation: AiOperation;
  answer: WritingFeedValue;
  queue: Pick<ReturnType<typeof useAiOperationsQueue>, 'currentIndex' | 'total' | 'prev' | 'next'>;
  onEditPrompt?: () => void;
  onRetry: () => void;
  nextFeed: (startFeed: () => WritingFeed) => void;
  rewriteOptions: readonly RewriteOption[];
  actions: readonly (HostAction | undefined)[];
  /** Shown above the actions. */
  note?: ReactNode;
}

/** One answer, while it is written and after that, and what can be done with it. */
export function AnswerView({
  operation: { feed, usingReference },
  answer: { displayPrompt, shownText, answer, isGenerating, error },
  queue,
  onEditPrompt,
  onRetry,
  nextFeed,
  rewriteOptions,
  actions,
  note,
}: AnswerViewProps) {
  const { t } = useTranslation();
  const area = useRef<HTMLDivElement>(null);
  const text = useRef<HTMLDivElement>(null);
  const hasAnswer = answer.trim() !== '';
  const failure = error && describeAssistantError(error, t);
  // While a reply is sent, it can't be opened in a composer as well.
  const [isActing, act] = useRunningFn(async (action: HostAction) =>
    action.onClick(await toAiAnswer(answer), usingReference),
  );

  // Screen readers hear an answer once it is complete, and only the first time.
  const awaited = useRef<WritingFeed>(undefined);
  const [announcement, setAnnouncement] = useState('');
  useEffect(() => {
    if (isGenerating) awaited.current = feed;
    else if (awaited.current === feed) {
      awaited.current = undefined;
      setAnnouncement(text.current?.textContent ?? '');
    }
  }, [isGenerating, feed]);

  // The buttons change with it. React reports no blur of a button that it removes.
  const hasFocus = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the buttons depend on it.
  useLayoutEffect(() => {
    if (hasFocus.current && document.activeElement === document.body) area.current?.focus();
  }, [isGenerating]);

  const offered = actions.flatMap((action) =>
    hasAnswer && action && action.isOffered?.(usingReference) !== false ? action : [],
  );
  const actionLine = useRef<HTMLDivElement>(null);
  // Nobody may send an answer by a click that was meant for "Stop", or for the button beside.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change moves the buttons.
  useLayoutEffect(
    () => (actionLine.current ? refuseFirstClicks(actionLine.current) : undefined),
    [isGenerating, offered.length],
  );

  return (
    <AnswerArea
      ref={area}
      tabIndex={-1}
      aria-busy={isGenerating}
      onFocus={() => {
        hasFocus.current = true;
      }}
      onBlur={() => {
        hasFocus.current = false;
      }}
    >
      <Caption>
        <PromptDisplay
          prompt={displayPrompt}
          isGenerating={isGenerating}
          onClick={onEditPrompt}
          title={onEditPrompt && t('ai.panel.editPrompt')}
        />
        {queue.total > 1 && (
          <AiPanelPagination
            current={queue.currentIndex + 1}
            total={queue.total}
            prev={queue.prev}
            next={queue.next}
          />
        )}
      </Caption>
      <AutoScrollContainer
        label={displayPrompt}
        style={{ minHeight: 40, maxHeight: 320, padding: '4px 16px 8px' }}
      >
        <div ref={text}>
          {shownText !== '' && (
            <Suspense>
              <LazyAnswerText
                text={shownText}
                isComplete={!isGenerating}
                finishHtml={usingReference?.apply}
              />
            </Suspense>
          )}
          {failure && (
            <Notice data-failed>
              {failure.text}
              {failure.code && ` (${failure.code})`}
            </Notice>
          )}
          {!isGenerating && !failure && !hasAnswer && <Notice>{t('ai.panel.stopped')}</Notice>}
        </div>
      </AutoScrollContainer>
      {!isGenerating && hasAnswer && note}
      <ActionLine ref={actionLine}>
        {isGenerating ? (
          <ActionButton onClick={() => feed.stop()}>
            <Stop20Icon size={16} />
            {t('ai.panel.stop')}
          </ActionButton>
        ) : (
          <>
            {offered.map((action) => {
              const Button = action === actions[0] ? PrimaryButton : ActionButton;
              return (
                <Button
                  key={action.autoLogKey}
                  aria-disabled={isActing || undefined}
                  onClick={() => isActing || act(action)}
                  {...autoLogTarget({ itemKey: action.autoLogKey })}
                >
                  {typeof action.title === 'function' ? action.title(usingReference) : action.title}
                </Button>
              );
            })}
            <ActionButton onClick={onRetry}>
              <RefreshNative20Icon size={16} />
              {t('ai.panel.retry')}
            </ActionButton>
            {hasAnswer && (
              <PanelMenu
                items={rewriteOptionsToMenuItems({
                  rewriteOptions,
                  src: answer,
                  nextFeed,
                  iconSize: 16,
                })}
              >
                {t('ai.panel.rewrite')}
              </PanelMenu>
            )}
          </>
        )}
      </ActionLine>
      <HiddenStatus role="status">
        {isGenerating ? t('ai.panel.generating') : announcement}
      </HiddenStatus>
    </AnswerArea>
  );
}
