/*
 * Manages delegates whose rights are granted without an invitation. Adding takes two steps: the
 * people picker returns colleagues, and `PermissionDialog` then asks for the rights that all of
 * them get. Editing skips the picker and opens the same dialog with the one member. Both paths
 * meet in the `pending` state, which holds the members and decides whether the dialog is mounted.
 */
import { CorVaneCheckbox } from 'corvane-component';
import type { SharedMember, SharedMemberRef } from 'corvane-request-routes';
import { useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { PeopleNavKey, usePeopleSelectModal } from '#web/modules/people/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { SettingsField, SettingsFormDialog, SettingsRadioGroup } from '../frame/index.ts';
import { MemberList } from './MemberList.tsx';
import { buildRelationships, getSendPermissionLabelKey, readPermissions } from './permissions.ts';
import { toMemberRef } from './useDelegateChoice.ts';
import { type SharedMembers, useSharedMembers } from './useSharedMembers.tsx';

/**
 * With `edited` set, `members` holds just that member and the dialog updates the grant; without
 * it, the dialog adds all `members`.
 */
type Pending = { members: SharedMemberRef[]; edited?: SharedMember };

function PermissionDialog({
  members,
  edited,
  list,
  onClose,
}: Pending & { list: SharedMembers; onClose: () => void }) {
  const { t } = useTranslation();
  // New delegates start with sending on behalf, and an edited one with the rights of the grant.
  // The object stays in state because `submit` compares it with `choice` by reference.
  const [initial] = useState(() => readPermissions(edited?.relationships ?? ['SEND_ON_BEHALF']));
  const [choice, setChoice] = useState(initial);
  // Rebuilt from the form, so at most one send right is left. If a grant has `SEND_AS`,
  // `SEND_ON_BEHALF` and `LOGIN`, the form shows `sendAs`, and unticking the login box leaves
  // `['SEND_AS']`. With no right left the array is empty, which disables the OK button.
  const relationships = buildRelationships(choice.sendPermission, choice.dataPermission);

  async function submit() {
    // Closing without any change leaves the grant as it was, even if it holds both send rights.
    if (edited && choice === initial) return onClose();
    // This form has no scope fields, and must not widen a scope that was set elsewhere.
    const scope = edited?.sendMimeType && { sendMimeType: edited.sendMimeType };
    // Without a stored scope, `scope` is undefined, and spreading it adds no `sendMimeType` field
    // to the grant.
    const grants = members.map(({ value, type }) => ({ value, type, relationships, ...scope }));
    // The dialog stays open if the list reports no success, so the chosen rights aren't lost.
    if (await (edited ? list.update(grants) : list.add(grants))) onClose();
  }

  return (
    <SettingsFormDialog
      title={t(edited ? 'setting.delegation.edit' : 'setting.delegation.add')}
      okDisabled={relationships.length === 0}
      onSubmit={submit}
      onCancel={onClose}
    >
      <SettingsField label={t('setting.delegation.member')}>
        {members.map(({ value }) => value).join(listSeparator())}
      </SettingsField>
      <SettingsField label={t('setting.delegation.sending')}>
        <SettingsRadioGroup
          vertical
          options={(['sendOnBehalf', 'sendAs', 'none'] as const).map((value) => ({
            value,
            label: t(getSendPermissionLabelKey(value)),
          }))}
          value={choice.sendPermission}
          onChange={(sendPermission) => setChoice({ ...choice, sendPermission })}
        />
      </SettingsField>
      <SettingsField label={t('setting.delegation.data')}>
        <CorVaneCheckbox
          checked={choice.dataPermission === 'login'}
          onChange={({ target }) =>
            setChoice({ ...choice, dataPermission: target.checked ? 'login' : undefined })
          }
        >
          {t('setting.accountAndSecurity.proxyAccess.dataPermission.login')}
        </CorVaneCheckbox>
      </SettingsField>
    </SettingsFormDialog>
  );
}

/** Rights take effect at once. */
export function ProxyAccessWithoutConfirmation() {
  const { t } = useTranslation();
  const list = useSharedMembers({ requireConfirmation: false });
  const { selectPeople, modalPlaceholder } = usePeopleSelectModal();
  // Members who wait for their rights to be chosen; `undefined` keeps the dialog closed.
  const [pending, setPending] = useState<Pending>();

  // Nothing is granted here: the picked colleagues are just handed to the dialog, and cancelling
  // that drops them.
  async function add() {
    const picked = await selectPeople({
      resultBoxList: [{ id: 'delegates', name: t('settings.copy.account.delegates.selected') }],
      defaultSelectedPeople: { delegates: [] },
      enablePeopleTypes: [PeopleNavKey.Directory],
      enableSelectDepartment: false,
      searchPlaceholder: t('settings.copy.account.delegates.searchPlaceholder'),
      directoryLabel: t('settings.copy.account.delegates.organizationContacts'),
      okText: t('settings.copy.account.delegates.next'),
    });
    // A pick that isn't ok counts as an empty one, so the permission dialog doesn't open.
    const people = (picked.isOk() && picked.value.delegates) || [];
    // Picked items that aren't of type `mail_user` are dropped, because the grant needs an
    // address.
    const members = people.flatMap((item) =>
      item.type === 'mail_user' ? toMemberRef(item.addr) : [],
    );
    if (members.length > 0) setPending({ members });
  }

  return (
    <>
      <MemberList
        members={list}
        columns={[
          {
            key: 'send',
            title: t('setting.delegation.sending'),
            width: 180,
            // Uses the same reading as the dialog, so a grant with both send rights appears as
            // `sendAs` in both places.
            render: ({ relationships }) =>
              t(getSendPermissionLabelKey(readPermissions(relationships).sendPermission)),
          },
          {
            key: 'data',
            title: t('setting.delegation.data'),
            width: 180,
            render: ({ relationships }) =>
              t(
                relationships.includes('LOGIN')
                  ? 'setting.accountAndSecurity.proxyAccess.dataPermission.login'
                  : 'misctext.none',
              ),
          },
        ]}
        onAdd={add}
        onEdit={(edited) => setPending({ members: [edited], edited })}
      />
      {modalPlaceholder}
      {pending && (
        <PermissionDialog {...pending} list={list} onClose={() => setPending(undefined)} />
      )}
    </>
  );
}
