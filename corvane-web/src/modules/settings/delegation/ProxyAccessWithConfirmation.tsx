/*
 * Lists delegates who have to accept an invitation, and opens a dialog to invite new ones or edit
 * one. The outer component owns the list and the dialog state; the dialog gets both the list and
 * the allowed scopes from it. On submit, the dialog first looks up the addresses that are still
 * unknown, then checks the result, and then sends the grants through the list. It closes when the
 * list reports success and otherwise stays open with the user's entries.
 */
import type { SharedMember } from 'corvane-request-routes';
import { useState } from 'react';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsField,
  SettingsFormDialog,
  SettingsStatusText,
  type StatusType,
} from '../frame/index.ts';
import { DelegateMemberInput } from './DelegateMemberInput.tsx';
import { DelegatePermissionInput } from './DelegatePermissionInput.tsx';
import { MemberList } from './MemberList.tsx';
import {
  type AllowedScopes,
  findChoiceProblem,
  toGrantedRights,
  toPermissionChoice,
} from './permissionChoice.ts';
import { formatMemberPermissions, getStatusLabelKey } from './permissions.ts';
import { useDelegateChoice } from './useDelegateChoice.ts';
import { type SharedMembers, useSharedMembers } from './useSharedMembers.tsx';

/**
 * A status that isn't listed here, or is absent, is shown as `success`; this matches
 * `getStatusLabelKey`, which labels it as approved.
 */
const statusTypes: Record<string, StatusType | undefined> = {
  PENDING: 'warning',
  REJECTED: 'error',
  EXPIRED: 'normal',
};

function ProxyAccessWithConfirmationModal({
  editingItem,
  list,
  onClose,
  ...allowed
}: AllowedScopes & { editingItem?: SharedMember; list: SharedMembers; onClose: () => void }) {
  const { t } = useTranslation();
  const delegates = useDelegateChoice(editingItem);
  const { members, unknown } = delegates;
  // Kept in state so that the object stays the same across renders: unsaved edits are detected by
  // comparing references with `choice`.
  const [initialChoice] = useState(() => toPermissionChoice(editingItem));
  const [choice, setChoice] = useState(initialChoice);
  const [showsProblems, setShowsProblems] = useState(false);
  const choiceProblem = findChoiceProblem(choice);

  // A failed lookup is reported right away, but an empty field is reported after the first attempt
  // to submit. An unknown entry without a `problem` is still being looked up and gives no error.
  function findMemberProblem() {
    const problem = unknown.find((one) => one.problem)?.problem;
    if (problem)
      return t(problem === 'failed' ? 'misctext.loadFailed' : 'setting.delegation.noMatch');
    return showsProblems && members.length === 0 && t('setting.delegation.member.empty');
  }

  // This runs after the lookups in `submit`, which change `members` and `unknown`. It has to read
  // the values of the latest render, not those from when the button was clicked.
  const send = useStableCallback(async () => {
    // One unresolved address blocks the whole request, so nobody is invited while another entry is
    // still in doubt.
    if (members.length === 0 || unknown.length > 0 || choiceProblem) return;
    // An edit without changes closes the dialog and sends no request.
    if (editingItem && choice === initialChoice) return onClose();
    const grants = members.map(({ value, type }) => ({ value, type, ...toGrantedRights(choice) }));
    // A falsy result keeps the dialog open, so the user can try again without entering everything
    // anew.
    if (await (editingItem ? list.update(grants) : list.add(grants))) onClose();
  });
  async function submit() {
    // Set before the lookups, so missing fields are marked even while those are running.
    setShowsProblems(true);
    await delegates.complete();
    await send();
  }

  return (
    <SettingsFormDialog
      title={t(editingItem ? 'setting.delegation.edit' : 'setting.delegation.add')}
      okText={t(editingItem ? 'misctext.save' : 'setting.delegation.invite')}
      hasEdits={choice !== initialChoice || (!editingItem && members.length > 0)}
      onSubmit={submit}
      onCancel={onClose}
    >
      <SettingsField
        label={t('setting.delegation.member')}
        description={!editingItem && t('setting.delegation.invite.description')}
        error={findMemberProblem()}
      >
        <DelegateMemberInput editingItem={editingItem} choice={delegates} onCancel={onClose} />
      </SettingsField>
      <SettingsField
        label={t('setting.delegation.permissions')}
        error={showsProblems && choiceProblem && t(choiceProblem)}
      >
        <DelegatePermissionInput {...allowed} value={choice} onChange={setChoice} />
      </SettingsField>
    </SettingsFormDialog>
  );
}

/** Delegates get their rights once they accept the invitation. */
export function ProxyAccessWithConfirmation(allowed: AllowedScopes) {
  const { t } = useTranslation();
  const list = useSharedMembers({ requireConfirmation: true });
  // `undefined` means closed, `{}` adds a delegate, and an `editingItem` edits that one. Closing
  // unmounts the dialog, so it starts with fresh state the next time.
  const [dialog, setDialog] = useState<{ editingItem?: SharedMember }>();
  const renderStatus = ({ status }: SharedMember) => (
    <SettingsStatusText $type={statusTypes[status ?? ''] ?? 'success'}>
      {t(getStatusLabelKey(status))}
    </SettingsStatusText>
  );
  return (
    <>
      <MemberList
        members={list}
        columns={[
          {
            key: 'permissions',
            title: t('setting.delegation.permissions'),
            render: (member) => formatMemberPermissions(member, t),
          },
          { key: 'status', title: t('setting.table.status'), width: 120, render: renderStatus },
        ]}
        onAdd={() => setDialog({})}
        onEdit={(editingItem) => setDialog({ editingItem })}
      />
      {dialog && (
        <ProxyAccessWithConfirmationModal
          {...allowed}
          {...dialog}
          list={list}
          onClose={() => setDialog(undefined)}
        />
      )}
    </>
  );
}
