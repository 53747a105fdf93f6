/*
 * Shows one mail of an imported mailbox in a reading pane, with its menu and close button on top.
 * The fetch result picks one of three states: an error with a retry, the loaded mail, or a
 * skeleton. A loaded mail is converted to the shape the shared mail header takes, while its body
 * and attachments go to components made for imported mail. The menu gets the mail's reference and
 * not its data, so it is there before the mail has loaded.
 */
import { CloseIcon } from 'corvane-component';
import type { PstMailDetail } from 'corvane-core-sdk/pst';
import { type Person, personToProfile } from 'corvane-spec';
import { useMemo } from 'react';
import { styled } from 'styled-components';
import { ErrorResult } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ListHeaderHeight } from '../list/header/MailListHeader.tsx';
import { useAttachmentSummary } from '../reading/attachments/AttachmentBlock.tsx';
import { HeaderActions } from '../reading/header/HeaderActions.tsx';
import { type HeaderMail, MailHeader, MailHeaderSkeleton } from '../reading/header/MailHeader.tsx';
import { Pane, PaneScroller } from '../reading/paneLayout.ts';
import { MailDetailSubject } from '../reading/subject/MailDetailSubject.tsx';
import { PSTMailDetailHeaderMenu } from './PSTMailDetailHeaderMenu.tsx';
import { PstAttachmentArea } from './PstAttachmentArea.tsx';
import { PstMailBody } from './PstMailBody.tsx';
import { type PstMailReference, usePSTMailDetail } from './usePSTMailDetail.ts';

/**
 * Has the height of the list header, so the two bottom borders line up when the columns start at
 * the same height.
 */
const MenuBar = styled.div`
  box-sizing: border-box;
  display: grid;
  flex: none;
  grid-template-columns: minmax(0, 1fr) auto;
  align-items: center;
  height: ${ListHeaderHeight}px;
  padding-inline: calc(var(--gutter) - 8px);
  border-bottom: 1px solid ${({ theme }) => theme.colorBorderFourth};
`;

const Page = styled.article`
  padding: 16px var(--gutter) 24px;

  > header {
    margin-block: 16px 20px;
  }
`;

/**
 * The inherited fields identify the mail. The component splits off the other two and passes the
 * rest on as one reference to both the fetch and the menu.
 */
export interface PstDetailProps extends PstMailReference {
  accountId: string;
  onClose: () => void;
}

/** One mail of an imported mailbox. It can be answered and forwarded, but not changed. */
export function PSTMailDetail({ accountId, onClose, ...mail }: PstDetailProps) {
  const { t } = useTranslation();
  const { data, error, isCurrentSnapshot, reload } = usePSTMailDetail(mail);
  // The order of the cases matters: an error wins over data that may still be there, and data
  // counts only while isCurrentSnapshot holds, otherwise the skeleton shows. The scroller is keyed
  // by mail id, so another mail gets a new one and starts at the top instead of at the last mail's
  // scroll position.
  return (
    <Pane aria-label={t('mail.detail.pane')}>
      <MenuBar>
        <PSTMailDetailHeaderMenu {...mail} />
        <HeaderActions
          items={[{ title: t('misctext.close'), icon: <CloseIcon size={16} />, onClick: onClose }]}
        />
      </MenuBar>
      <PaneScroller key={mail.mailId}>
        {error ? (
          <ErrorResult
            errorCode={error.code}
            errorMessage={t('pst.mail.detail.fetch.failed')}
            reload={reload}
          />
        ) : data && isCurrentSnapshot ? (
          <LoadedMail accountId={accountId} mail={data} />
        ) : (
          <Page aria-busy style={{ paddingTop: 60 }}>
            <MailHeaderSkeleton />
          </Page>
        )}
      </PaneScroller>
    </Pane>
  );
}

/**
 * Maps the stored mail to the header's fields. Sender and recipients go through the same
 * conversion, so an empty name is handled alike for all of them.
 */
function toHeaderMail(mail: PstMailDetail): HeaderMail {
  // Without a name, the header shows the whole address.
  const toProfile = ({ name, email }: Person) => personToProfile({ name: name || email, email });
  // A mail without a sent time gets an undefined timestamp, because parsing a missing value would
  // give NaN.
  return {
    subject: mail.subject,
    from: toProfile(mail.from),
    sender: toProfile(mail.sender),
    to: mail.toRecipients.map(toProfile),
    cc: mail.ccRecipients.map(toProfile),
    bcc: mail.bccRecipients.map(toProfile),
    timestamp: mail.sentDateTime ? Date.parse(mail.sentDateTime) : undefined,
  };
}

function LoadedMail({ accountId, mail }: { accountId: string; mail: PstMailDetail }) {
  const { attachments } = mail;
  // Keeps the header's object the same across renders until another mail object arrives.
  const headerMail = useMemo(() => toHeaderMail(mail), [mail]);
  // One hook feeds two places: headerItems go into the mail header, and block supplies the ref and
  // highlight flag of the attachment area. Both parts must come from the same call to stay
  // connected.
  const { headerItems, block } = useAttachmentSummary(attachments.map(({ fileName }) => fileName));
  return (
    <Page>
      <MailDetailSubject subject={mail.subject} />
      <MailHeader mail={headerMail} actions={[]} items={headerItems} />
      <PstMailBody {...mail.body} />
      <PstAttachmentArea accountId={accountId} attachments={attachments} {...block} />
    </Page>
  );
}
