/*
 * Shows a shared contact's header, fields and attachments, all from one lookup by id. The address
 * actions are prepared before the result is checked, and the pane is drawn once data is there.
 */
import { getUserDisplayName } from 'corvane-core-sdk';
import { SpinLoading } from '#web/components/index.ts';
import { copyable } from '../card/cardParts.tsx';
import { useSharedContactInfo } from '../data/organisationHooks.ts';
import { DetailPane, LoadFailure } from '../tab/paneParts.tsx';
import { AttachmentRecords } from './AttachmentRecords.tsx';
import { emailRow } from './infoRows.tsx';
import { useAddressActions } from './peopleActions.tsx';
import { InfoFields, ProfileHeader } from './profileParts.tsx';

export function SharedContactDetail({ id }: { id: string }) {
  const { data, error, reload } = useSharedContactInfo(id);
  // An empty name also gives way to the address, which `??` would not do.
  const name = data?.name || data?.email;
  // This hook has to run at each render, even without data, so it stands before the early returns
  // and accepts undefined values.
  const actions = useAddressActions({ displayEmail: data?.email, displayName: name });
  // Tested first, because a failed load without data would otherwise show the spinner for good.
  if (error) return <LoadFailure error={error} reload={reload} />;
  if (!data) return <SpinLoading />;
  // The header's name takes the nickname into account, while the actions above get the plain name
  // or address.
  return (
    <DetailPane>
      <ProfileHeader
        name={getUserDisplayName({ name: name ?? '', nickname: data.nickname })}
        email={data.email}
        subtitle={data.jobTitle}
        actions={actions}
      />
      <InfoFields
        rows={[
          emailRow(data.email),
          ['phone', 'contact.person.info.title.mobilephone', copyable(data.phone)],
          ['workPhone', 'people.contacts.field.workPhone', copyable(data.workPhone)],
          ['company', 'people.card.company', data.companyName],
          ['department', 'contact.person.info.title.department', data.department],
          ['manager', 'contact.person.info.title.director', data.manager],
          ['workAddress', 'people.contacts.field.businessAddress', data.workAddress],
          ['homeAddress', 'people.contacts.field.homeAddress', data.homeAddress],
          ['info', 'people.contacts.field.note', data.info],
        ]}
      />
      {data.email && <AttachmentRecords email={data.email} />}
    </DetailPane>
  );
}
