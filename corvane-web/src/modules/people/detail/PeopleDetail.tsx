/*
 * Shows what is known about an email address by combining directory user, mail group and personal
 * contact. The two exported components choose which of these scopes to ask and hand the resulting
 * model to `PeopleDetail`. Results appear as they arrive, and an address that no scope knows still
 * gets a pane with its attachments.
 */
import { AddContactOutlinedIcon, useReactiveValue } from 'corvane-component';
import { getBasicInfo, type PeopleDetailReactiveModel } from 'corvane-core-sdk';
import { type EitherResult, GlobalErrCode } from 'corvane-err-utils';
import { SpinLoading } from '#web/components/index.ts';
import { useApp, useFeatureSet, useIsOrgDirectoryEnable } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getLocalPartOfEmail } from '../contacts/contactFormValues.ts';
import { DetailPane, LoadFailure } from '../tab/paneParts.tsx';
import { usePeopleDetailModel } from '../usePeopleDetail.ts';
import { AttachmentRecords } from './AttachmentRecords.tsx';
import { emailRow, getAccountRows, getContactRows } from './infoRows.tsx';
import { useAddressActions } from './peopleActions.tsx';
import { InfoFields, ProfileHeader } from './profileParts.tsx';

/**
 * The scope lists live outside the components, so the same array is passed at each render.
 */
const allScopes = ['user', 'mailGroup', 'contact'] as const;
const userAndContact = ['user', 'contact'] as const;
const contactOnly = ['contact'] as const;
const userOnly = ['user'] as const;

const contactNotFound = GlobalErrCode.PEOPLE_GET_CONTACT_DETAIL_BY_EMAIL_NOT_FOUND;

/**
 * Gives undefined both for a failed lookup and for one without a result yet; `errorOf` tells the
 * two apart.
 */
const foundIn = <Value,>(result?: EitherResult<Value>) =>
  result?.isOk() ? result.value : undefined;
const errorOf = (result?: EitherResult<unknown>) => (result?.isErr() ? result.value : undefined);

/**
 * With the directory off, only personal contacts can be asked about the address.
 */
export function UnknownTypePeopleDetail({ email }: { email: string }) {
  const scopes = useIsOrgDirectoryEnable() ? allScopes : contactOnly;
  const { model } = usePeopleDetailModel({ email, scopes });
  return model && <PeopleDetail email={email} peopleDetailRM={model} />;
}

/**
 * The contact scope is included only if adding is allowed, because the add button depends on its
 * not-found answer. What the contact holds is not listed here.
 */
export function UserTypePeopleDetail({ email }: { email: string }) {
  const { enableAddContactsFromOrg: mayAdd } = useFeatureSet();
  const { model } = usePeopleDetailModel({ email, scopes: mayAdd ? userAndContact : userOnly });
  if (!model) return null;
  return (
    <PeopleDetail
      hideShowContactInfo
      email={email}
      peopleDetailRM={model}
      hideAddToContact={!mayAdd}
    />
  );
}

function PeopleDetail({
  email,
  peopleDetailRM,
  hideAddToContact,
  hideShowContactInfo,
}: {
  /** Shown when no scope knows it. */
  email: string;
  peopleDetailRM: PeopleDetailReactiveModel;
  hideAddToContact?: boolean;
  /** Leaves out what the user has noted in a personal contact. */
  hideShowContactInfo?: boolean;
}) {
  const { t } = useTranslation();
  const { addAsContact: addNewContact } = useApp().people;
  const { value } = useReactiveValue(peopleDetailRM);
  const known = getBasicInfo(value);
  // The name falls back to the local part of the address, and to the whole address if that part is
  // empty or cannot be obtained.
  const shown = known ?? {
    displayEmail: email,
    displayName: foundIn(getLocalPartOfEmail(email)) || email,
  };
  const { displayEmail, displayName } = shown;
  // Called before the early returns below, as hooks must run in the same order at each render.
  const actions = useAddressActions(shown);

  const { userInfoRes, mailGroupInfoRes, contactInfoRes } = value;
  // Once one scope has supplied the basic details, the pane is shown even if others are still
  // loading.
  if (!known && value.isLoading) return <SpinLoading />;
  // These codes are ordinary answers for an unknown address, so they must not lead to the failure
  // screen.
  const notFound: string[] = [contactNotFound, GlobalErrCode.PEOPLE_USER_NOT_FOUND];
  const failure = [userInfoRes, contactInfoRes]
    .map(errorOf)
    .find((error) => error && !notFound.includes(error.code));
  // A failure in one scope is not shown if another has already identified the person.
  if (!known && failure) {
    return <LoadFailure error={failure} reload={() => peopleDetailRM.reload()} />;
  }

  // Needs a definite not-found answer. While the contact lookup is pending, or after it failed for
  // another reason, the person may already be a contact, so no button is offered.
  if (!hideAddToContact && addNewContact && errorOf(contactInfoRes)?.code === contactNotFound) {
    actions.push({
      title: t('people.contacts.add.to.contact'),
      icon: <AddContactOutlinedIcon size={16} />,
      tooltipPlacement: 'topLeft',
      onClick: () => addNewContact({ email: displayEmail, name: displayName }),
    });
  }
  const user = foundIn(userInfoRes);
  const group = foundIn(mailGroupInfoRes);
  // With the notes hidden, this also keeps the contact's title out of the subtitle and its fields
  // out of the rows.
  const noted = hideShowContactInfo ? undefined : foundIn(contactInfoRes)?.fields;
  return (
    <DetailPane>
      <ProfileHeader
        name={displayName}
        email={displayEmail}
        subtitle={user?.jobTitle ?? noted?.title}
        isGroup={Boolean(group)}
        actions={actions}
      />
      <InfoFields
        rows={[
          ...(user ? getAccountRows(user) : [emailRow(displayEmail)]),
          ['members', 'people.card.members', group?.memberNumber?.toString()],
          ...getContactRows(noted),
        ]}
        extra={user?.customFields?.map(({ name, value: content }) => ({
          key: `custom-${name}`,
          title: name,
          content,
        }))}
      />
      <AttachmentRecords email={displayEmail} />
    </DetailPane>
  );
}
