import {
  DownArrowOutlinedIcon,
  IconButton,
  LockLOutlinedIcon,
  strictShouldHandleMouseEvent,
  UpArrowOutlinedIcon,
} from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { type CSSProperties, type Ref, useCallback, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { styled } from 'styled-components';
import { MailAvatarV2, skeletonCss } from '#web/components/index.ts';
import { useFormatTime } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isDeleted } from '../../commands/index.ts';
import { isEventRequest } from '../mailFacts.ts';
import { appearLateCss } from '../paneLayout.ts';
import { DigitalSignatureVerifiedBadge } from '../security/signatureNotices.tsx';
import { type HeaderActionItem, HeaderActions } from './HeaderActions.tsx';
import { HeaderGrid, type HeaderGridItem } from './HeaderGrid.tsx';
import { MailFrom, MailFromV2, SenderText } from './MailFrom.tsx';
import { MailTime } from './MailTime.tsx';
import { getRecipientRows } from './recipientRows.ts';
import { CopyableRecipientsList, RecipientSummary } from './recipients.tsx';

const avatarSize = 40;

const Header = styled.header`
  position: relative;
  display: grid;
  grid-template-columns: ${avatarSize}px minmax(0, 1fr);
  gap: 12px;
  min-height: 48px;
  /* Scrolling back to the header also reveals the subject above it. */
  scroll-margin-top: 240px;

  > :first-child {
    margin-top: 4px;
  }
`;

/** In a narrow pane the actions move below the sender. */
const SenderRow = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: start;
  gap: 0 12px;

  > :first-child {
    flex: 1 1 280px;
    min-width: 0;
  }
`;

const Summary = styled.div`
  display: flex;
  flex: 1;
  align-items: center;
  gap: 4px;
  min-width: 0;
  color: ${({ theme }) => theme.colorTextSecondary};
  white-space: nowrap;
`;

const Toggle = styled(IconButton)`
  /* Beside the first line of a long subject. */
  align-self: start;
  margin-top: 2px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

/** A mail to hundreds of people still shows its body. */
const recipientsStyle: CSSProperties = { maxHeight: 204, overflowY: 'auto' };

const Bone = styled.div`
  ${skeletonCss}
  height: 12px;
  margin: 6px 0 12px;
`;

const SkeletonHeader = styled(Header).attrs({ as: 'div' })`
  ${appearLateCss}
`;

export function MailHeaderSkeleton() {
  return (
    <SkeletonHeader aria-hidden>
      <Bone style={{ height: avatarSize, marginBottom: 0, borderRadius: '50%' }} />
      <div>
        <Bone style={{ width: '40%' }} />
        <Bone style={{ width: '28%', marginBottom: 0 }} />
      </div>
    </SkeletonHeader>
  );
}

function getSummaryLabel({ to, cc, bcc, separatedSend }: HeaderMail) {
  if (to?.length) return separatedSend ? 'label.colon.spto' : 'label.colon.to';
  if (cc?.length) return 'label.colon.cc';
  return bcc?.length ? 'label.colon.bcc' : 'mail.detail.header.noRecipients';
}

/** An imported mail has only a few of a mail's fields, and may lack a time. */
export type HeaderMail = Partial<MailDetail> & Pick<MailDetail, 'from' | 'to' | 'cc' | 'bcc'>;

interface MailHeaderProps {
  mail: HeaderMail;
  actions: readonly HeaderActionItem[];
  /** Rows that show whether or not the details are expanded. */
  items: readonly HeaderGridItem[];
  /** A click on the header's free space. */
  onClick?: () => void;
  ref?: Ref<HTMLElement>;
}

export function MailHeader({ mail, actions, items, onClick, ref }: MailHeaderProps) {
  const { from, sender, mailFrom, smime, timestamp } = mail;
  const { t } = useTranslation();
  const { formatFullTime } = useFormatTime();
  const [isExpanded, setIsExpanded] = useState(false);
  const toggleButton = useRef<HTMLButtonElement>(null);
  const changeExpanded = useCallback((isNowExpanded: boolean) => {
    // The toggle moves to another row, and takes the focus along.
    flushSync(() => setIsExpanded(isNowExpanded));
    toggleButton.current?.focus();
  }, []);
  const showAllRecipients = useCallback(() => changeExpanded(true), [changeExpanded]);
  const { endToEndEncrypted } = mail;
  const isEncrypted = endToEndEncrypted || smime?.decryptedStatus === 'success';
  const rows = getRecipientRows(mail, isEventRequest(mail));

  const ToggleIcon = isExpanded ? UpArrowOutlinedIcon : DownArrowOutlinedIcon;
  const toggle = (
    <Toggle
      ref={toggleButton}
      size={20}
      title={t(isExpanded ? 'mail.detail.header.collapse' : 'mail.detail.header.expand')}
      aria-expanded={isExpanded}
      icon={<ToggleIcon size={12} />}
      onClick={(event) => {
        event.stopPropagation();
        changeExpanded(!isExpanded);
      }}
    />
  );

  const encryptedItem = {
    key: 'smime-encrypted',
    label: t('label.colon.security'),
    value: (
      <>
        <LockLOutlinedIcon size={14} />
        {t(endToEndEncrypted ? 'mail.e2e.encryption.label' : 'mail.encrypted.mail.label')}
      </>
    ),
  };
  const getDetailItems = (): HeaderGridItem[] => [
    {
      key: 'subject',
      label: t('label.colon.subject'),
      value: <bdi>{mail.subject || t('misctext.subject.none')}</bdi>,
    },
    {
      key: 'from',
      label: t('label.colon.from'),
      value: <SenderText {...from} />,
    },
    ...rows.map(({ key, labelKey, users }) => ({
      key,
      label: t(labelKey),
      value: (
        <CopyableRecipientsList
          transparentRecipientBackground
          style={recipientsStyle}
          recipients={users}
        />
      ),
    })),
    ...(timestamp === undefined
      ? []
      : [
          {
            key: 'time',
            label: t('label.colon.send.time'),
            value: formatFullTime(timestamp),
          },
        ]),
  ];

  const signer = smime?.signStatus === 'valid' ? smime.signer : undefined;
  return (
    <Header
      ref={ref}
      style={onClick && { cursor: 'pointer' }}
      onClick={onClick && ((event) => strictShouldHandleMouseEvent(event) && onClick())}
    >
      <MailAvatarV2
        size={avatarSize}
        displayName={from.displayName}
        displayEmail={from.displayEmail}
      />
      <div>
        <SenderRow>
          {signer || mailFrom ? (
            <MailFrom
              from={from}
              sender={sender}
              mailFrom={mailFrom ? { address: mailFrom } : undefined}
              badge={signer && <DigitalSignatureVerifiedBadge {...signer} />}
            />
          ) : (
            <MailFromV2 from={from} sender={sender} />
          )}
          <HeaderActions items={actions} />
        </SenderRow>
        <HeaderGrid
          isExpanded={isExpanded}
          isEncrypted={isEncrypted}
          toggle={toggle}
          items={[
            ...(isEncrypted ? [encryptedItem] : []),
            ...(isExpanded ? getDetailItems() : []),
            ...items,
          ]}
          corner={
            <>
              {isDeleted(mail) && `${t('mail.nav.system.deleted')} · `}
              {timestamp !== undefined && <MailTime timestamp={timestamp} />}
            </>
          }
          summary={
            <Summary>
              {t(getSummaryLabel(mail))}
              <RecipientSummary
                to={mail.to}
                cc={mail.cc}
                bcc={mail.bcc}
                onShowAll={showAllRecipients}
              />
              {toggle}
            </Summary>
          }
        />
      </div>
    </Header>
  );
}
