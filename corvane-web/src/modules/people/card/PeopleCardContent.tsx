/*
 * Renders the inside of a person's card: a header with a star, a list of actions and the details.
 * It asks the people SDK for the address and draws at once with what the props give, then fills in
 * as data arrives. Actions depend on which functions the app provides, and a known contact gets
 * edit where others get add. If loading fails, the header and actions stay and a retry notice
 * appears under the details.
 */
import {
  AddContactOutlinedIcon,
  EditIcon,
  FilterLOutlinedIcon,
  IconButton,
  SearchOutlinedIcon,
  twoLinesCss,
  UnReadFolderIcon,
} from 'corvane-component';
import { type ContactInfo, getUserDisplayName } from 'corvane-core-sdk';
import type { ParseKeys } from 'i18next';
import { type ReactNode, useCallback } from 'react';
import { styled } from 'styled-components';
import { MailAvatarV2, MailGroupAvatar, RetryNotice } from '#web/components/index.ts';
import { useApp, useCoreSDK, useFeatureSet, useModel } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DepartmentDisplayName } from '../departments/DepartmentDisplayName.tsx';
import { getContactOrganizationInfo } from '../departments/departmentNames.ts';
import { useVipToggle } from '../detail/useVipToggle.tsx';
import { CardButtonItem, copyable, DescriptionList } from './cardParts.tsx';

/**
 * The zero minimum lets the middle column shrink below its content, so a long name or address
 * wraps instead of pushing the star out.
 */
const Header = styled.div`
  display: grid;
  grid-template-columns: auto minmax(0, 1fr) auto;
  align-items: center;
  gap: 12px;
  padding: 16px 12px 12px 16px;
  overflow-wrap: anywhere;
  user-select: text;

  strong {
    ${twoLinesCss}
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }

  p {
    margin: 0;
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

const Actions = styled.div`
  padding: 4px 8px;
  border-block: 1px solid ${({ theme }) => theme.colorLineLight};
`;

const Details = styled.div`
  padding: 12px 12px 12px 16px;
`;

/**
 * Pairs each value with a stable key and a label, in display order. Missing values stay in the
 * list as falsy entries, and the caller drops them. A colleague's mobile number goes before the
 * one saved in the contact, and an empty string there also falls through to the contact's.
 */
function listDetails(
  address: string,
  { accountInfo: user, mailGroupInfo: group, otherInfo: contact }: Partial<ContactInfo>,
): [key: string, label: ParseKeys, value: ReactNode][] {
  // Somebody in several departments is shown with the first.
  const departmentId = user?.departmentIds?.[0];
  const manager = user?.managerInfo;
  return [
    ['email', 'people.card.email', copyable(address)],
    ['mobile', 'people.card.mobile', copyable(user?.mobilePhone || contact?.mobilePhone)],
    ['phone', 'people.card.phone', copyable(contact?.workPhone)],
    ['company', 'people.card.company', contact && getContactOrganizationInfo(contact)],
    [
      'department',
      'people.card.department',
      departmentId && <DepartmentDisplayName departmentId={departmentId} defaultName="–" />,
    ],
    ['manager', 'people.card.manager', manager && getUserDisplayName(manager)],
    ['employeeNo', 'people.card.employeeNo', user?.employeeNo],
    ['location', 'people.card.location', user?.workLocation],
    ['members', 'people.card.members', group?.memberNumber?.toString()],
  ];
}

/** The details come last: they arrive late, and must not move the actions. */
export function PeopleCardContent({
  address,
  displayName,
  hideOrgContactInfo,
  onClose,
  onActionClick,
}: {
  address: string;
  displayName?: string;
  hideOrgContactInfo: boolean;
  onClose: () => void;
  onActionClick?: () => void;
}) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const { mail, people, settings } = useApp();
  const { enableAddContactsFromOrg } = useFeatureSet();
  // The memoised function keeps its identity until the SDK or the address changes, so a plain
  // re-render doesn't look like a request for another model.
  const { model, value } = useModel(
    useCallback(() => peopleSDK.getContactInfoRM({ contactInfoId: address }), [peopleSDK, address]),
  );
  const { data, isVip = false } = value ?? {};
  // With the directory hidden, just the saved contact's part is kept. The job title, manager,
  // department and group avatar all read from info, so they disappear together.
  const info: Partial<ContactInfo> =
    (hideOrgContactInfo ? { otherInfo: data?.otherInfo } : data) ?? {};
  const isKnown = data?.contactId ?? info.accountInfo ?? info.mailGroupInfo;
  const name =
    (isKnown && data?.baseInfo.displayName) ||
    displayName ||
    address.slice(0, address.lastIndexOf('@'));

  // Wraps an action so that the card closes after it. The action runs first and a promise it
  // returns isn't awaited, so the card closes while a save is still under way.
  const closing = (action: () => unknown) => () => {
    action();
    onActionClick?.();
    onClose();
  };

  const vipToggle = useVipToggle(data?.baseInfo.displayEmail ?? address, isVip);
  const contactId = data?.contactId;
  // Reads data rather than info: a colleague stays barred from being added even when the card
  // hides the organisation's details.
  const isForbidden = Boolean(data?.accountInfo) && !enableAddContactsFromOrg;
  // A group of 0 members keeps its row, because the count is already the string "0", which is
  // truthy; the bare number would be filtered out.
  const fields = listDetails(address, info)
    .filter(([, , shown]) => shown)
    .map(([key, label, shown]) => ({ key, label: t(label), value: shown }));

  // The star waits for data, and adding also waits for loading to end, since until then a missing
  // contactId doesn't prove that the person is no contact yet.
  return (
    <>
      <Header>
        {info.mailGroupInfo ? (
          <MailGroupAvatar size={48} />
        ) : (
          <MailAvatarV2 size={48} displayEmail={address} displayName={name} />
        )}
        <div>
          <strong title={name}>{name}</strong>
          <p>{info.accountInfo?.jobTitle ?? info.otherInfo?.title}</p>
        </div>
        <IconButton {...vipToggle} disabled={!data} />
      </Header>
      <Actions>
        {mail.startCompose && (
          <CardButtonItem
            title={t('people.card.sendMail')}
            icon={<UnReadFolderIcon size={16} />}
            action={closing(() => mail.startCompose?.({ to: [{ name, email: address }] }))}
          />
        )}
        <CardButtonItem
          title={t('people.card.searchMail')}
          icon={<SearchOutlinedIcon size={16} />}
          action={closing(() =>
            mail.openSearch({ mailListQueryParams: { chatEmailAddrList: [address] } }),
          )}
        />
        {contactId
          ? people.editContact && (
              <CardButtonItem
                title={t('people.card.editContact')}
                icon={<EditIcon size={16} />}
                action={closing(() => people.editContact?.({ contactId }))}
              />
            )
          : people.addAsContact && (
              <CardButtonItem
                title={t('people.contacts.add.to.contact')}
                icon={<AddContactOutlinedIcon size={16} />}
                disabled={!data || value?.isLoading || isForbidden}
                tips={isForbidden ? t('people.card.addForbidden') : undefined}
                action={closing(() => people.addAsContact?.({ email: address, name }))}
              />
            )}
        {settings.createMailFilterRule && (
          <CardButtonItem
            title={t('people.card.createMailFilterRule')}
            icon={<FilterLOutlinedIcon size={16} />}
            action={closing(() =>
              settings.createMailFilterRule?.({ displayEmail: address, displayName: name }),
            )}
          />
        )}
      </Actions>
      <Details>
        <DescriptionList fields={fields} />
        {value?.error && <RetryNotice onRetry={() => model?.reload()} />}
      </Details>
    </>
  );
}
