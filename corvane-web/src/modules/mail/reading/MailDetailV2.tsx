/*
 * Renders the reading pane for one mail: its title, and below it the card with header and body.
 * `MailDetailV2` keys the content by mail id, `SingleMail` subscribes to the mail, and
 * `SingleMailPane` draws whatever state that subscription is in. Data and error may both be
 * absent, which is shown as loading.
 */
import { useRef } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MailSubjectTranslationProvider } from '../translation/index.ts';
import { MailCard } from './card/MailCard.tsx';
import { type MailSubscription, useMail } from './detailHooks.ts';
import { Pane, PaneScroller } from './paneLayout.ts';
import type { DetailPaneProps } from './paneProps.ts';
import { PaneTitle } from './subject/PaneTitle.tsx';
import { useMailFocus } from './useMailFocus.ts';
import { useMailReadAudit } from './useMailReadAudit.ts';

const Page = styled.div`
  padding: 0 var(--gutter) 24px;
`;

export interface MailDetailProps extends DetailPaneProps {
  mailId: string;
  /** Finds the mail if it has been moved since the caller learnt its `mailId`. */
  stableMimeId?: string;
}

/** One mail. Nothing carries over to the next one: not its scroll position, dialogs or translation. */
export function MailDetailV2(props: MailDetailProps) {
  return <SingleMail key={props.mailId} {...props} />;
}

/**
 * Kept apart from the pane so that a caller with a subscription of its own can render
 * `SingleMailPane` directly, as `WarmUpPane` does.
 */
function SingleMail(props: MailDetailProps) {
  return <SingleMailPane {...props} subscription={useMail(props)} />;
}

export function SingleMailPane(props: MailDetailProps & { subscription: MailSubscription }) {
  const { mailId, subscription, highlightKeywords, extraHeaderActions, standalone } = props;
  const { t } = useTranslation();
  const { data, error, cacheState, loadStartedAtMs } = subscription;
  const readAudit = useMailReadAudit(mailId);
  // The ref keeps the start time of the first render. If that was 1000 and a reload sets 5000, the
  // two differ and this is a retry. It relies on the remount for each mail, as otherwise the next
  // mail would count as a retry too.
  const isRetry = useRef(loadStartedAtMs).current !== loadStartedAtMs;
  // Passes true only for a standalone pane whose mail has arrived.
  const scroller = useMailFocus(standalone && data !== undefined);

  return (
    <Pane aria-label={t('mail.detail.pane')} $standalone={standalone}>
      <MailSubjectTranslationProvider sourceSubject={data?.subject ?? ''}>
        <PaneScroller ref={scroller} aria-label={data?.subject}>
          <Page>
            <PaneTitle
              item={data && { ...data, type: 'mail', id: data.mailId }}
              isLoading={!data && !error}
              highlightKeywords={highlightKeywords}
              extraHeaderActions={extraHeaderActions}
            />
            <MailCard
              mailId={mailId}
              subscription={subscription}
              highlightKeywords={highlightKeywords}
              readAudit={readAudit}
              readPerformance={{ itemType: 'mail', loadStartedAtMs, isRetry, cacheState }}
              extraHeaderActions={extraHeaderActions}
            />
          </Page>
        </PaneScroller>
      </MailSubjectTranslationProvider>
    </Pane>
  );
}
