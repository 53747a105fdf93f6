import { textEllipsisCss } from 'corvane-component';
import type { ShownProfile } from 'corvane-request-routes';
import type { CSSProperties, ReactNode } from 'react';
import { Trans } from 'react-i18next';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useIsOutsideAddress } from '../outsideAddress.ts';
import { SecondaryText } from '../paneLayout.ts';
import { PersonButton } from './PersonButton.tsx';

const Row = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 0 6px;
  min-width: 0;
  color: ${({ theme }) => theme.colorTextTertiary};
  line-height: 24px;
`;

/** In a narrow pane the address moves to a line of its own rather than squeeze the name. */
const inNarrowPane = '@container (width < 700px)';

const Parts = styled.span`
  display: flex;
  align-items: baseline;
  color: ${({ theme }) => theme.colorTextPrimary};

  > bdi {
    ${textEllipsisCss}

    &:not(:last-child) {
      margin-inline-end: 4px;
    }
  }

  ${inNarrowPane} {
    flex-wrap: wrap;
  }
`;

/** The domain is what exposes a forged sender, so it is the last part to be cut short. */
const Address = styled(SecondaryText)`
  display: contents;

  > * {
    ${textEllipsisCss}
  }

  > :first-child {
    flex-shrink: 1000;
    min-width: 3ch;
  }

  > :last-child {
    flex: none;
    max-width: 70%;
    margin-inline-end: 4px;
  }

  ${inNarrowPane} {
    display: flex;
    /* Leaves the mark beside the name. */
    order: 1;
    min-width: 0;

    > :last-child {
      max-width: calc(100% - 3ch);
    }
  }

  && > :only-child {
    max-width: 100%;
  }
`;

const OutsideMark = styled.span`
  flex: none;
  margin-inline: 2px 6px;
  padding: 0 6px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  background: ${({ theme }) => theme.colorOverlayHover};
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 11px;
  font-weight: 500;
  line-height: 18px;
`;

const Warning = styled.div`
  color: ${({ theme }) => theme.colorTextWarn};
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 20px;
  overflow-wrap: anywhere;
`;

/** Isolated, a name can't reverse the address behind it. */
export function SenderText({ displayName, displayEmail }: Partial<ShownProfile>) {
  const { t } = useTranslation();
  if (!displayName && !displayEmail) return t('mail.list.row.noSender');
  return (
    <>
      {displayName && <bdi>{displayName}</bdi>}
      {displayEmail && ` <${displayEmail}>`}
    </>
  );
}

export function UserBlockWithExternalWarning({
  user: { displayName, displayEmail },
  showAddr,
  useBoldedName,
}: {
  user: ShownProfile;
  showAddr: boolean;
  useBoldedName?: boolean;
}) {
  const { t } = useTranslation();
  const isOutside = useIsOutsideAddress()(displayEmail);
  const name = displayName || displayEmail;
  const at = Math.max(displayEmail.lastIndexOf('@'), 0);
  if (!name) return <SecondaryText>{t('mail.list.row.noSender')}</SecondaryText>;
  return (
    <PersonButton email={displayEmail} name={name}>
      <Parts>
        <bdi style={{ fontWeight: useBoldedName ? 500 : undefined }}>{name}</bdi>
        {showAddr && displayEmail && name !== displayEmail && (
          <Address>
            {/* One or two letters are narrower than the least width of the first part. */}
            {at > 2 && <span>{` <${displayEmail.slice(0, at)}`}</span>}
            <span>{at > 2 ? `${displayEmail.slice(at)}>` : ` <${displayEmail}>`}</span>
          </Address>
        )}
        {displayEmail && isOutside && (
          <OutsideMark title={t('item.header.sender.external.tooltip')}>
            {t('item.header.sender.external')}
          </OutsideMark>
        )}
      </Parts>
    </PersonButton>
  );
}

interface SenderProps {
  from: ShownProfile;
  sender?: ShownProfile;
  style?: CSSProperties;
}

function SenderBlocks({
  from,
  sender,
  ...look
}: SenderProps & { showAddr: boolean; useBoldedName?: boolean }) {
  const fromBlock = <UserBlockWithExternalWarning user={from} {...look} />;
  if (!sender || sender.displayEmail === from.displayEmail) return fromBlock;
  const senderBlock = <UserBlockWithExternalWarning user={sender} {...look} />;
  return <Trans i18nKey="item.header.sender.onbehalf" components={[senderBlock, fromBlock]} />;
}

/** The sender line that can also show a badge and warn of a different envelope sender. */
export function MailFrom({
  from,
  sender,
  mailFrom,
  badge,
  style,
}: SenderProps & { mailFrom?: { address: string }; badge?: ReactNode }) {
  const { t } = useTranslation();
  return (
    <div style={style}>
      <Row>
        <SenderBlocks from={from} sender={sender} showAddr />
        {badge}
      </Row>
      {mailFrom && <Warning>{t('item.header.sender.warning', mailFrom)}</Warning>}
    </div>
  );
}

export function MailFromV2({
  from,
  sender,
  style,
  compact = false,
}: SenderProps & { compact?: boolean }) {
  return (
    <Row style={style}>
      <SenderBlocks from={from} sender={sender} showAddr={!compact} useBoldedName />
    </Row>
  );
}
