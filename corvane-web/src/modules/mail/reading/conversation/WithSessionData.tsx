import type { SessionDetailData } from 'corvane-core-sdk';
import { useState } from 'react';
import { isDraft } from '../../commands/index.ts';
import { MailSubjectTranslationProvider } from '../../translation/index.ts';
import { PaneScroller } from '../paneLayout.ts';
import type { DetailPaneProps } from '../paneProps.ts';
import type { ReadPerformance } from '../ReadPerformanceReport.tsx';
import type { MailReadAudit } from '../useMailReadAudit.ts';
import { SessionHeader } from './SessionHeader.tsx';
import { useSharedVisibilityObserver } from './SessionMailContent.tsx';
import { SessionMailItem } from './SessionMailItem.tsx';
import { useExpandedMails } from './useExpandedMails.ts';

interface WithSessionDataProps
  extends Pick<DetailPaneProps, 'highlightKeywords' | 'extraHeaderActions'> {
  sessionData: SessionDetailData;
  locateMailId?: string;
  readAudit: MailReadAudit;
  readPerformance?: ReadPerformance;
}

export function WithSessionData(props: WithSessionDataProps) {
  const { sessionData, locateMailId, highlightKeywords, readAudit, readPerformance } = props;
  const { mailList } = sessionData;
  const readable = mailList.filter((mail) => !isDraft(mail));
  const { mode, changeMode, expandedIds, setExpanded } = useExpandedMails(readable, locateMailId);
  const observe = useSharedVisibilityObserver();
  // The mail that the user waits for.
  const [measuredMailId] = useState(
    () => locateMailId ?? mailList.find(({ id }) => expandedIds.has(id))?.mailId,
  );

  return (
    <MailSubjectTranslationProvider sourceSubject={sessionData.subject}>
      <SessionHeader
        session={sessionData}
        mode={mode}
        onModeChange={changeMode}
        highlightKeywords={highlightKeywords}
        extraHeaderActions={props.extraHeaderActions}
      />
      <PaneScroller>
        {mailList.map((mail, index) => (
          <SessionMailItem
            key={mail.id}
            mail={mail}
            expanded={expandedIds.has(mail.id)}
            isLocated={mail.mailId === locateMailId}
            isInitiallyVisible={index === 0 && !locateMailId}
            observe={observe}
            setExpanded={setExpanded}
            highlightKeywords={highlightKeywords}
            readAudit={readAudit}
            readPerformance={mail.mailId === measuredMailId ? readPerformance : undefined}
            defaultCollapsedQuote={index < mailList.length - 1}
          />
        ))}
      </PaneScroller>
    </MailSubjectTranslationProvider>
  );
}
