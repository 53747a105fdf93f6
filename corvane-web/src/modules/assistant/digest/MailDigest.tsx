import {
  AIColoredStarsFilledIcon,
  CloseLOutlinedIcon,
  DownArrowOutlinedIcon,
  IconButton,
  RefreshIcon,
  Stop20Icon,
  UpArrowOutlinedIcon,
} from 'corvane-component';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { AiTrialIndicator, HiddenStatus, useFocusReturn } from '#web/components/index.ts';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DeclinedCode, describeAssistantError } from '../streams/assistantErrors.ts';
import type { MailSummaryData } from './conversationDigest.ts';
import { GeneratingDancingDotLoading } from './GeneratingDancingDotLoading.tsx';
import { useMailAiSummary } from './useMailAiSummary.ts';

const Frame = styled.section`
  /* The mail's header covers the top of the pane while it is scrolled. */
  scroll-margin-top: 64px;
  overflow: hidden;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  font-size: 13px;
  line-height: 20px;
`;

const Head = styled.header`
  display: flex;
  align-items: center;
  gap: 8px;
  min-height: 40px;
  padding-inline: 12px 6px;

  h2 {
    margin: 0;
    font-size: 13px;
    font-weight: 600;
  }

  > :nth-last-child(1 of :not(button)) {
    margin-inline-end: auto;
  }
`;

const Content = styled.div`
  min-height: 44px;
  padding: 0 16px 12px 36px;
  overflow-wrap: anywhere;
  user-select: text;

  > p {
    margin: 0 0 8px;
  }

  h3 {
    margin: 12px 0 4px;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 500;
  }

  ul {
    margin: 0;
    padding: 0;
    list-style: none;
  }

  li {
    display: flex;
    gap: 8px;
    padding: 2px 0;
  }

  li::before {
    flex: none;
    box-sizing: border-box;
    width: 6px;
    height: 6px;
    margin-top: 7px;
    border-radius: 3px;
    background: ${({ theme }) => theme.colorTextTertiary};
    content: '';
  }

  b {
    font-weight: 500;
  }
`;

const Muted = styled.span`
  color: ${({ theme }) => theme.colorTextTertiary};
`;

const Failure = styled.p`
  && {
    margin: 8px 0 0;
  }

  color: ${({ theme }) => theme.colorTextError};
`;

export interface MailDigestProps {
  mailId: string;
  /** Counts how often the user has asked for it. */
  requestCount: number;
  onClose: () => void;
}

/** The assistant's summary of a mail and its conversation, while it is written and after that. */
export function MailDigest({ mailId, requestCount, onClose }: MailDigestProps) {
  useFocusReturn();
  const { t } = useTranslation();
  const isOnTrial = Boolean(useFeatureSet().confirmBeforeAi);
  const frame = useRef<HTMLElement>(null);
  const [{ includeSummary, isExpanded }, setView] = useState({
    includeSummary: false,
    isExpanded: false,
  });
  const { result, value, isLoading, load, stop } = useMailAiSummary({ mailId, includeSummary });
  const error = result?.isErr() ? result.value : undefined;
  const failure = error && describeAssistantError(error, t);
  const isEmpty = !value?.summary && !value?.conversations.length && !value?.todoItems.length;

  function expandAndScroll() {
    setView({ includeSummary: true, isExpanded: true });
    requestAnimationFrame(() =>
      frame.current?.scrollIntoView({ behavior: 'smooth', block: 'start' }),
    );
  }
  const onRequest = useEffectEvent(() => {
    expandAndScroll();
    if (error) load();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request expands it again.
  useEffect(() => onRequest(), [requestCount]);
  useEffect(() => {
    if (includeSummary) load();
  }, [includeSummary, load]);

  const isDeclined = error?.code === DeclinedCode;
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (isDeclined) close();
  }, [isDeclined]);

  return (
    <Frame ref={frame} aria-label={t('ai.digest.title')} aria-busy={isLoading}>
      <Head>
        <AIColoredStarsFilledIcon size={16} />
        <h2>{t('ai.digest.title')}</h2>
        {isOnTrial && <AiTrialIndicator placement="top" />}
        {isLoading ? (
          <IconButton
            size={28}
            title={t('ai.digest.stop')}
            icon={<Stop20Icon size={16} />}
            onClick={stop}
          />
        ) : (
          <IconButton
            size={28}
            title={t('ai.digest.again')}
            icon={<RefreshIcon size={16} />}
            onClick={load}
          />
        )}
        <IconButton
          size={28}
          title={t(isExpanded ? 'ai.digest.collapse' : 'ai.digest.expand')}
          aria-expanded={isExpanded}
          icon={
            isExpanded ? <UpArrowOutlinedIcon size={16} /> : <DownArrowOutlinedIcon size={16} />
          }
          onClick={() => setView({ includeSummary, isExpanded: !isExpanded })}
        />
        <IconButton
          size={28}
          title={t('misctext.close')}
          icon={<CloseLOutlinedIcon size={16} />}
          onClick={onClose}
        />
      </Head>
      {isExpanded && (
        <Content>
          {value && <DigestText digest={value} />}
          {isLoading && (
            <Muted>
              {isEmpty && t('ai.digest.loading')} <GeneratingDancingDotLoading />
            </Muted>
          )}
          {!isLoading && result?.isOk() && isEmpty && <Muted>{t('ai.digest.empty')}</Muted>}
          {failure && (
            <Failure role="alert">
              {failure.text}
              {failure.code && ` (${failure.code})`}
            </Failure>
          )}
        </Content>
      )}
      <HiddenStatus role="status">
        {!isLoading && !failure && value && toPlainText(value)}
      </HiddenStatus>
    </Frame>
  );
}

const toPlainText = ({ summary, todoItems, conversations }: MailSummaryData) =>
  [summary, ...[...todoItems, ...conversations].map(({ content }) => content)]
    .filter(Boolean)
    .join('\n');

/** Always plain text: whatever the mail makes the model write can't load or link anything. */
function DigestText({ digest }: { digest: MailSummaryData }) {
  const { t } = useTranslation();
  const { summary, conversations, todoItems } = digest;
  return (
    <>
      {summary && <p>{summary}</p>}
      {todoItems.length > 0 && (
        <>
          <h3>{t('ai.digest.todo')}</h3>
          <ul>
            {todoItems.map(({ content, dueDate }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list only grows at its end.
              <li key={index}>
                <span>
                  {content}
                  {dueDate && <Muted> · {t('ai.digest.due', { date: dueDate })}</Muted>}
                </span>
              </li>
            ))}
          </ul>
        </>
      )}
      {conversations.length > 0 && (
        <>
          <h3>{t('ai.digest.conversation')}</h3>
          <ul>
            {conversations.map(({ name, content }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list only grows at its end.
              <li key={index}>
                <span>
                  {name && <b>{name}: </b>}
                  {content}
                </span>
              </li>
            ))}
          </ul>
        </>
      )}
    </>
  );
}
