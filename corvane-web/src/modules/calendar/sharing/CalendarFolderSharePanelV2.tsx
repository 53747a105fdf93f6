import {
  ContactsLOutlinedIcon,
  CorVaneButton,
  CorVaneCheckbox,
  IconButton,
  useRunningFn,
} from 'corvane-component';
import type { CalendarFolder } from 'corvane-core-sdk';
import { CalendarFolderPermission } from 'corvane-interface';
import { isSameEmail, type MailBox, mailBoxToPerson } from 'corvane-spec';
import { use, useMemo, useState } from 'react';
import { styled } from 'styled-components';
import {
  UnsavedEditsContext,
  useFormBackup,
  useIsOrgDirectoryEnable,
  useTrackUnsavedEdits,
  useUnfinishedEntry,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  ContactSelectInput,
  describeNonAddresses,
  getSelectedMailboxes,
  PeopleNavKey,
  toUserItem,
  usePeopleSelectModal,
} from '#web/modules/people/index.ts';
import { hasJustRefused } from '#web/utils/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { Note, Warning } from '../event/eventLayout.ts';
import { addMembers, applyACLChanges, compareACLChanges, emailOf } from './aclChanges.ts';
import { PermissionDropdown, RoleSettingItem } from './RoleSettingItem.tsx';
import { useSaveSharing } from './useSaveSharing.ts';

const { Forbidden, CalendarReadOnly } = CalendarFolderPermission;
const shareBoxId = 'share-to';

const Panel = styled.div`
  display: flex;
  flex: 1;
  flex-direction: column;
  gap: 8px;
  min-height: 0;
`;

const Fields = styled.div`
  display: contents;
`;

const Line = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;

  > :first-child {
    flex: 1;
    min-width: 0;
  }

  > h3 {
    margin: 0;
    font-size: inherit;
    font-weight: 600;
  }
`;

const Members = styled.div`
  flex: 1;
  min-height: 72px;
  overflow-y: auto;
  padding: 4px;
  border-block: 1px solid ${({ theme }) => theme.colorLineLight};
`;

export function CalendarFolderSharePanelV2({
  folder,
  onSaved,
  onCancel,
}: {
  folder: CalendarFolder;
  onSaved: () => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const hasDirectory = useIsOrgDirectoryEnable();
  const { selectPeople, modalPlaceholder } = usePeopleSelectModal();
  const [newDefaultSharePermission, setDefaultPermission] = useState(folder.defaultSharePermission);
  const [newShareACLList, setMembers] = useState(folder.shareACLList);
  const [recipientsToAdd, setRecipientsToAdd] = useState<readonly MailBox[]>([]);
  const [newPermission, setNewPermission] = useState<CalendarFolderPermission>(CalendarReadOnly);
  const [selectedList, setSelectedList] = useState<readonly string[]>([]);
  const { saved, hasFailed, save: saveSharing } = useSaveSharing(folder);

  const withRecipients = (recipients = recipientsToAdd) =>
    addMembers(
      { members: newShareACLList, stored: saved.shareACLList },
      recipients.map(mailBoxToPerson),
      newPermission,
    );

  /** A backup can bring back somebody whose address was still being typed. */
  function refusesHalfAddress(): boolean {
    const mistake = describeNonAddresses(
      t,
      recipientsToAdd.map(({ addr }) => addr),
    );
    if (mistake) void message.error(mistake);
    return mistake !== undefined;
  }

  // People who are still in the field count too: Add is easy to overlook.
  const [isSaving, save] = useRunningFn(async () => {
    if (refusesHalfAddress()) return;
    const { isDone, failedEmails } = await saveSharing({
      defaultSharePermission: newDefaultSharePermission,
      shareACLList: withRecipients(),
    });
    if (isDone) {
      edits.clear();
      return onSaved();
    }
    const hasFailedFor = ({ addr }: MailBox) =>
      failedEmails.some((email) => isSameEmail(email, addr));
    setMembers(withRecipients(recipientsToAdd.filter((each) => !hasFailedFor(each))));
    setRecipientsToAdd(recipientsToAdd.filter(hasFailedFor));
  });

  const edits = use(UnsavedEditsContext);
  const unfinished = useUnfinishedEntry<readonly MailBox[]>(edits);
  const changes = useMemo(
    () => compareACLChanges(saved.shareACLList, newShareACLList),
    [saved, newShareACLList],
  );
  const changedDefault =
    newDefaultSharePermission === saved.defaultSharePermission
      ? undefined
      : newDefaultSharePermission;
  const form = useMemo(
    () => ({ changes, changedDefault, recipientsToAdd, newPermission }),
    [changes, changedDefault, recipientsToAdd, newPermission],
  );
  useFormBackup<typeof form>({
    id: `calendarShare:${folder.id}`,
    edits,
    readContent: () => ({ ...form, recipientsToAdd: unfinished.read() ?? recipientsToAdd }),
    values: form,
    restore(kept) {
      setMembers((members) => applyACLChanges(applyACLChanges(members, kept.changes), changes));
      setDefaultPermission((current) => changedDefault ?? kept.changedDefault ?? current);
      setRecipientsToAdd((current) => [...kept.recipientsToAdd, ...current]);
      if (newPermission === CalendarReadOnly) setNewPermission(kept.newPermission);
    },
  });
  const unsaved = [
    ...(changedDefault === undefined ? [] : [t('calendar.share.everyone')]),
    ...Object.values(compareACLChanges(saved.shareACLList, withRecipients())).flat().map(emailOf),
  ];
  const fieldsRef = useTrackUnsavedEdits(unsaved.length > 0 || unfinished.exists, { isSaving });

  function add() {
    if (hasJustRefused() || refusesHalfAddress()) return;
    setMembers(withRecipients());
    setRecipientsToAdd([]);
  }

  async function pickPeople() {
    const picked = await selectPeople({
      resultBoxList: [{ id: shareBoxId, name: t('misctext.shareto') }],
      defaultSelectedPeople: { [shareBoxId]: recipientsToAdd.map(toUserItem) },
      enablePeopleTypes: [PeopleNavKey.Directory],
      onChoosing: (people) => unfinished.note(people && getSelectedMailboxes(people[shareBoxId])),
    });
    if (picked.isOk()) setRecipientsToAdd(getSelectedMailboxes(picked.value[shareBoxId]));
  }

  const changePermission = (emails: readonly string[], perm: CalendarFolderPermission) =>
    setMembers((members) =>
      members.map((entry) => (emails.includes(emailOf(entry)) ? { ...entry, perm } : entry)),
    );

  function removeSelected() {
    setMembers(newShareACLList.filter((entry) => !selectedList.includes(emailOf(entry))));
    setSelectedList([]);
  }

  const toggle = (email: string) =>
    setSelectedList((list) =>
      list.includes(email) ? list.filter((each) => each !== email) : [...list, email],
    );

  const hasSelection = selectedList.length > 0;
  return (
    <Panel>
      <Fields ref={fieldsRef}>
        <Note>{t('calendar.share.description', { name: folder.name })}</Note>
        <RoleSettingItem
          ariaLabel={t('calendar.share.everyone')}
          roleTitle={t('calendar.share.everyone')}
          permission={newDefaultSharePermission}
          onPermissionChange={setDefaultPermission}
        />
        <RoleSettingItem
          ariaLabel={t('calendar.share.add')}
          permission={newPermission}
          hidePermissionOptions={[Forbidden]}
          onPermissionChange={setNewPermission}
          roleTitle={
            <Line>
              <ContactSelectInput
                autoFocus
                aria-label={t('misctext.shareto')}
                placeholder={t('calendar.share.add')}
                value={recipientsToAdd}
                onChange={setRecipientsToAdd}
                onTyping={unfinished.note}
              />
              {hasDirectory && (
                <IconButton
                  title={t('calendar.compose.event.pick.people')}
                  icon={<ContactsLOutlinedIcon size={16} />}
                  onClick={pickPeople}
                />
              )}
              <CorVaneButton onClick={add}>{t('misctext.add')}</CorVaneButton>
            </Line>
          }
        />
        <Line style={{ marginTop: 12 }}>
          <h3>{t('calendar.share.members')}</h3>
          <PermissionDropdown
            disabled={!hasSelection}
            hidePermissionOptions={[Forbidden]}
            onPermissionClick={(permission) => changePermission(selectedList, permission)}
          >
            <CorVaneButton size="small" disabled={!hasSelection}>
              {t('calendar.share.change.permission')}
            </CorVaneButton>
          </PermissionDropdown>
          <CorVaneButton size="small" disabled={!hasSelection} onClick={removeSelected}>
            {t('misctext.remove')}
          </CorVaneButton>
        </Line>
        <Members>
          {newShareACLList.length === 0 && (
            <Note as="p" style={{ margin: '32px 0', textAlign: 'center' }}>
              {t('calendar.share.members.empty')}
            </Note>
          )}
          {newShareACLList.map(({ rcp: { displayEmail: email, displayName }, perm }) => (
            <RoleSettingItem
              key={email}
              ariaLabel={email}
              permission={perm}
              hidePermissionOptions={[Forbidden]}
              onPermissionChange={(permission) => changePermission([email], permission)}
              roleTitle={
                <CorVaneCheckbox
                  checked={selectedList.includes(email)}
                  onChange={() => toggle(email)}
                >
                  {displayName} {displayName !== email && <Note>{email}</Note>}
                </CorVaneCheckbox>
              }
            />
          ))}
        </Members>
      </Fields>
      {hasFailed && unsaved.length > 0 && (
        <Warning>{t('calendar.share.unsaved', { names: unsaved.join(listSeparator()) })}</Warning>
      )}
      <Line style={{ marginTop: 4 }}>
        <span />
        <CorVaneButton onClick={onCancel}>{t('misctext.cancel')}</CorVaneButton>
        <CorVaneButton type="primary" loading={isSaving} onClick={() => hasJustRefused() || save()}>
          {t('misctext.save')}
        </CorVaneButton>
      </Line>
      {modalPlaceholder}
    </Panel>
  );
}
