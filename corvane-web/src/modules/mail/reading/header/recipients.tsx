import {
  type CopyableRecipientsListProps,
  MailRecipientDetail as KitRecipientDetail,
  CopyableRecipientsList as KitRecipientsList,
  type MailRecipientDetailProps,
  RecipientSummaryLine,
  TextStyleButton,
} from 'corvane-component';
import type { ShownProfile } from 'corvane-request-routes';
import { type Person, profileToPerson } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import i18next from 'i18next';
import { type CSSProperties, memo, useCallback, useMemo } from 'react';
import { styled } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useDisplayName, useDisplayNames } from '../../shared/useDisplayNames.ts';
import { SecondaryText } from '../paneLayout.ts';
import { PersonButton } from './PersonButton.tsx';

type Recipients = Partial<Record<'to' | 'cc' | 'bcc', readonly ShownProfile[]>>;

const toPeopleLists = ({ to, cc, bcc }: Recipients) => ({
  to: to?.map(profileToPerson),
  cc: cc?.map(profileToPerson),
  bcc: bcc?.map(profileToPerson),
});

interface RcptEntryProps {
  recipient: Person;
  style?: CSSProperties;
  showSeparator?: boolean;
}

const maxLookedUpNames = 10;

const Label = styled.span<{ $isTransparent: boolean }>`
  display: inline-flex;
  box-sizing: border-box;
  max-width: 100%;
  padding: 0 ${({ $isTransparent }) => ($isTransparent ? 0 : 6)}px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  background: ${({ theme, $isTransparent }) => ($isTransparent ? 'none' : theme.colorOverlayHover)};
  line-height: 20px;
`;

const MoreButton = styled(TextStyleButton)`
  line-height: inherit;

  &:hover {
    color: ${({ theme }) => theme.colorLinkPrimary};
  }
`;

export function RcptEntryButton({ recipient, style, showSeparator }: RcptEntryProps) {
  const { email, name } = recipient;
  const skip = !useFeatureSet().needRequestDisplayNameFromContacts;
  const shownName = useDisplayName({ email, defaultName: name, skip }).displayName || email;
  return (
    <PersonButton email={email} name={shownName} style={style}>
      <bdi>{shownName}</bdi>
      {showSeparator ? ';' : '\u00a0'}
    </PersonButton>
  );
}

export const RcptEntryButtonRender = (entry: RcptEntryProps) => <RcptEntryButton {...entry} />;

export const recipientSummaryMoreTextRender = (left: number) =>
  i18next.t('recipient.summary.more', { left });

/** One name per recipient; empty until the names that are looked up have arrived. */
export function useMailRecipientSummary({ to = [], cc = [], bcc = [] }: Recipients): string[] {
  const recipients = [...to, ...cc, ...bcc];
  const { emailsWithName } = useDisplayNames({
    emailsWithDefaultName: Object.fromEntries(
      recipients.slice(0, maxLookedUpNames).map((one) => [one.displayEmail, one.displayName]),
    ),
    skip: !useFeatureSet().needRequestDisplayNameFromContacts,
  });
  if (Object.values(emailsWithName).some(({ isLoading }) => isLoading)) return [];
  return recipients.map(({ displayEmail, displayName }, index) =>
    index < maxLookedUpNames ? (emailsWithName[displayEmail]?.name ?? '') : displayName,
  );
}

/** As many recipients as fit on one line. `onShowAll` must be stable. */
export const RecipientSummary = memo(function RecipientSummary({
  to,
  cc,
  bcc,
  onShowAll,
}: Recipients & { onShowAll: () => void }) {
  const names = useMailRecipientSummary({ to, cc, bcc });
  const renderMore = useCallback(
    (left: number) => (
      <MoreButton
        onClick={(event) => {
          event.stopPropagation();
          onShowAll();
        }}
      >
        {recipientSummaryMoreTextRender(left)}
      </MoreButton>
    ),
    [onShowAll],
  );
  const recipients = useMemo(() => toPeopleLists({ to, cc, bcc }), [to, cc, bcc]);
  return (
    <div title={names.join('; ')} style={{ flex: 1, minWidth: 0 }}>
      <RecipientSummaryLine
        {...recipients}
        recipientRender={RcptEntryButtonRender}
        moreTextRender={renderMore}
      />
    </div>
  );
});

function MailboxLabel({
  addr,
  name,
  transparentBackground = false,
}: MailBoxDisplayItem & { transparentBackground?: boolean }) {
  const hasName = Boolean(name) && name !== addr;
  return (
    <Label $isTransparent={transparentBackground}>
      <PersonButton email={addr} name={name || addr}>
        <bdi>{hasName ? name : addr}</bdi>
        {hasName && <SecondaryText>{` <${addr}>`}</SecondaryText>}
      </PersonButton>
    </Label>
  );
}

export function CopyableRecipientsList({
  transparentRecipientBackground = false,
  ...list
}: Pick<CopyableRecipientsListProps, 'recipients' | 'style'> & {
  transparentRecipientBackground?: boolean;
}) {
  return (
    <KitRecipientsList
      {...list}
      mailBoxLabelRender={(mailbox) => (
        <MailboxLabel {...mailbox} transparentBackground={transparentRecipientBackground} />
      )}
    />
  );
}

export function MailRecipientDetail({
  to,
  cc,
  bcc,
  isSeparatedSend,
}: Recipients & Pick<MailRecipientDetailProps, 'isSeparatedSend'>) {
  const { t } = useTranslation();
  return (
    <KitRecipientDetail
      {...toPeopleLists({ to, cc, bcc })}
      isSeparatedSend={isSeparatedSend}
      toLabel={t('label.colon.to')}
      sepToLabel={t('label.colon.spto')}
      ccLabel={t('label.colon.cc')}
      bccLabel={t('label.colon.bcc')}
      mailBoxLabelRender={(mailbox) => <MailboxLabel {...mailbox} />}
    />
  );
}
