/*
 * Builds the status row in the header of a sent mail, along with its recall command. The hook
 * fetches the send status summary, derives the recall command from it, and hands both to the line
 * component that draws the button, the recall link and the summary text. It returns the command
 * next to the header items, so a caller can use it outside the row too.
 */
import { textEllipsisCss } from 'corvane-component';
import type { MailDetail, MailSendStatusSummary, RecallDetail } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isMenuActionShown, type MenuAction } from '../../commands/index.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import type { HeaderGridItem } from '../header/HeaderGrid.tsx';
import { useRecallCommand } from '../recall/useRecallCommand.ts';
import { MailSendStatusButton } from './MailSendStatusButton.tsx';
import { useMailSendStatus } from './useMailSendStatus.ts';

const Line = styled.div`
  display: flex;
  gap: 12px;
  min-width: 0;

  button:disabled {
    color: ${({ theme }) => theme.colorTextDisabled};
    text-decoration: none;
    cursor: not-allowed;
  }
`;

const Summary = styled.span`
  ${textEllipsisCss}
  color: ${({ theme }) => theme.colorTextTertiary};
`;

function SendStatusLine({
  mail,
  summary,
  recall,
}: {
  mail: MailDetail;
  summary?: MailSendStatusSummary;
  recall: MenuAction;
}) {
  const { t } = useTranslation();
  const { read, total, failed } = summary ?? {};
  // Stays undefined until there is a summary, which leaves the text out of the line.
  const text = summary && t(`mail.tracking.summary.${summary.status}`, { read, total, failed });
  // The summary comes last because it arrives last.
  return (
    <Line>
      <MailSendStatusButton mailData={mail} />
      {isMenuActionShown(recall) && (
        <LinkButton
          title={recall.disabledTooltip}
          disabled={!recall.action}
          onClick={(event) => {
            // Keeps the click on the link from also triggering handlers of the elements around it.
            event.preventDefault();
            event.stopPropagation();
            void recall.action?.();
          }}
        >
          {recall.title}
        </LinkButton>
      )}
      {text && <Summary title={text}>{text}</Summary>}
    </Line>
  );
}

/** The header row and the recall command of a mail that the user sent. */
export function useSentMailStatus(mail: MailDetail, recallDetail: RecallDetail | undefined) {
  const { t } = useTranslation();
  // Hooks can't be called conditionally, so for a mail that wasn't sent the next call gets an id
  // that counts as nothing to fetch.
  const isSent = mail.sendStatus !== undefined;
  const result = useMailSendStatus({
    mailId: isSent ? mail.mailId : '',
    timestamp: mail.timestamp,
  });
  // Loading, a failed request and nothing to fetch all look the same from here on: there is no
  // summary.
  const summary = result?.isOk() ? result.value : undefined;
  // Gets the summary even after a successful recall, although the row hides it then.
  const recall = useRecallCommand(mail, summary, recallDetail);
  const item: HeaderGridItem = {
    key: 'sendStatus',
    label: t('label.colon.status'),
    // Nobody has a mail any more that was recalled from all.
    value: (
      <SendStatusLine
        mail={mail}
        summary={recallDetail?.status === 'Success' ? undefined : summary}
        recall={recall}
      />
    ),
  };
  return { recall, headerItems: isSent ? [item] : [] };
}
