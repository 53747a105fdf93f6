import {
  CorVaneButton,
  CorVaneCheckbox,
  DeleteIcon,
  IconButton,
  useRunningFn,
  useStrictSelection,
} from 'corvane-component';
import type { IUserProfile } from 'corvane-core-sdk';
import { useMemo, useState } from 'react';
import { useCoreSDK, useDebouncedValue, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { searchDelayMs } from '../data/searchHooks.ts';
import { ListEnd, NoRows, useLoadAtEnd } from '../lists/paging.tsx';
import { usePeoplePicker } from '../picker/usePeoplePicker.ts';
import { PeopleTable, type TableColumn } from '../tab/PeopleTable.tsx';
import { ButtonRow, SearchField } from '../tab/paneParts.tsx';
import { ImportMembers } from './ImportMembers.tsx';
import { useMailGroupMembers, useMailGroupMembersSearch } from './mailGroupHooks.ts';

function useMemberChanges(mailGroupEmail: string) {
  const { t } = useTranslation();
  const { peopleSDK } = useCoreSDK();
  const { message, confirm } = useUserAgent();
  const showError = useShowError();
  const { pickPeople, modalPlaceholder: ctxHolder } = usePeoplePicker(t('common.selected'));
  const [isAdding, sendAddition] = useRunningFn(peopleSDK.addMailGroupMembers);
  const [isDeleting, sendDeletion] = useRunningFn(peopleSDK.removeMailGroupMembers);

  async function addMembers() {
    const people = await pickPeople();
    if (!people?.length) return;
    const memberEmails = people.map(({ email }) => email);
    const added = await sendAddition({ mailGroupEmail, memberEmails });
    if (added.isErr()) showError(added.value, 'contact.mailgroup.manageMembers.addFail');
    else void message.success(t('contact.mailgroup.manageMembers.addSuccess'));
  }

  async function deleteMembers(memberEmails: readonly string[], content: string) {
    const { isConfirmed } = await confirm({
      title: t('misctext.prompt'),
      content,
      okText: t('misctext.remove'),
      isDestructive: true,
    });
    if (!isConfirmed) return;
    const removed = await sendDeletion({ mailGroupEmail, memberEmails });
    if (removed.isErr()) showError(removed.value, 'misctext.removeFailure');
    else void message.success(t('contact.mailgroup.manageMembers.deleteSuccess'));
  }

  return { isAdding, isDeleting, addMembers, deleteMembers, ctxHolder };
}

export function MailGroupMemberManagement({
  mailGroupEmail,
  groupId,
}: {
  mailGroupEmail: string;
  groupId: string;
}) {
  const { t } = useTranslation();
  const [keyword, setKeyword] = useState('');
  const searchKeyword = useDebouncedValue(keyword, searchDelayMs).trim();
  const found = useMailGroupMembersSearch({ mailGroupEmail, searchKeyword });
  const all = useMailGroupMembers(mailGroupEmail);
  const { members, ...state } = found ?? all;
  const onEndReached = useLoadAtEnd(members.length, state);
  const selection = useStrictSelection({
    candidateItems: useMemo(() => members.map(({ email }) => email), [members]),
  });
  const { isAdding, isDeleting, addMembers, deleteMembers, ctxHolder } =
    useMemberChanges(mailGroupEmail);

  const selected = new Set(selection.list);
  const deleteSelected = () =>
    deleteMembers(
      selection.list,
      t('contact.mailgroup.manageMembers.deletePrompt', { countStr: selected.size }),
    );
  const columns: TableColumn<IUserProfile>[] = [
    {
      key: 'selection',
      width: 32,
      title: (
        <CorVaneCheckbox
          aria-label={t('people.selection.all')}
          checked={selection.selectAllStatus === 'selectAll'}
          indeterminate={selection.selectAllStatus === 'part'}
          onChange={selection.toggleSelectAll}
        />
      ),
      render: ({ email, displayName }) => (
        <CorVaneCheckbox
          aria-label={displayName}
          checked={selected.has(email)}
          onChange={() => selection.toggle(email)}
        />
      ),
    },
    {
      key: 'name',
      width: '32%',
      title: t('contact.mailgroup.member.name'),
      render: (one) => one.displayName,
    },
    { key: 'email', title: t('misctext.emailAddress'), render: (one) => one.displayEmail },
    {
      key: 'delete',
      width: 64,
      title: t('misctext.remove'),
      render: ({ email, displayName: name }) => (
        <IconButton
          size={28}
          title={t('contact.mailgroup.manageMembers.deleteOne', { name })}
          icon={<DeleteIcon size={16} />}
          disabled={isDeleting}
          onClick={() =>
            deleteMembers(
              [email],
              t('contact.mailgroup.manageMembers.deleteSpecifiedItemPrompt', { name }),
            )
          }
        />
      ),
    },
  ];

  const emptyText = t(found ? 'people.picker.noMatches' : 'contact.mailgroup.noMembers');
  return (
    <>
      <ButtonRow>
        <CorVaneButton loading={isAdding} onClick={addMembers}>
          {t('group.add.member')}
        </CorVaneButton>
        <ImportMembers groupId={groupId} />
        {selected.size > 0 && (
          <CorVaneButton danger loading={isDeleting} onClick={deleteSelected}>
            {t('contact.mailgroup.manageMembers.deleteSelected')}
          </CorVaneButton>
        )}
      </ButtonRow>
      <SearchField
        label={t('contact.mailgroup.manageMembers.search')}
        value={keyword}
        onChange={setKeyword}
      />
      {members.length > 0 ? (
        <PeopleTable
          key={searchKeyword}
          rows={members}
          columns={columns}
          onEndReached={onEndReached}
        />
      ) : (
        <NoRows {...state} emptyText={emptyText} />
      )}
      {members.length > 0 && state.error && <ListEnd {...state} />}
      {ctxHolder}
    </>
  );
}
