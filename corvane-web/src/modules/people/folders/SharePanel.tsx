import {
  AddIcon,
  CorVaneButton,
  CorVaneCheckbox,
  DownArrowIcon,
  useRunningFn,
  useStrictSelection,
} from 'corvane-component';
import { ContactFolderPermission } from 'corvane-core-sdk';
import { type Person, uniqueByEmail } from 'corvane-spec';
import { use, useMemo, useState } from 'react';
import { styled } from 'styled-components';
import {
  type CommandResult,
  UnsavedEditsContext,
  useFormBackup,
  useTrackUnsavedEdits,
  useUnfinishedEntry,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { PeopleNavKey } from '../peopleNavigation.ts';
import { usePeoplePicker } from '../picker/usePeoplePicker.ts';
import { ButtonRow, Hint } from '../tab/paneParts.tsx';
import { PermissionDropdown, type PermissionList, RoleSettingItem } from './RoleSettingItem.tsx';

const Pending = styled.div`
  margin-top: 12px;
  padding: 4px 12px 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorBackgroundSecondary};
`;

const Shares = styled.div`
  margin-top: 12px;
`;

type Outcome = Promise<CommandResult>;

export function SharePanel({
  folderId,
  shareList,
  permissionList,
  onChangeItems,
  onRemoveItems,
}: {
  folderId: string;
  shareList: readonly (Person & { permission: string })[];
  permissionList: PermissionList;
  onChangeItems: (change: { emails: readonly string[]; permission: string }) => Outcome;
  onRemoveItems: (removal: { emails: readonly string[] }) => Outcome;
}) {
  const { t } = useTranslation();
  const { pickPeople, modalPlaceholder } = usePeoplePicker(t('misctext.shareto'), [
    PeopleNavKey.Directory,
  ]);
  const [recipientsToAdd, setRecipientsToAdd] = useState<readonly Person[]>([]);
  const [newPermission, setNewPermission] = useState<string>(ContactFolderPermission.Read);
  const { list: selectedList, toggle } = useStrictSelection({
    candidateItems: shareList.map(({ email }) => email),
  });

  async function pick() {
    const picked = await pickPeople(recipientsToAdd, unfinished.note);
    if (picked) setRecipientsToAdd(picked);
  }

  const [isSharing, share] = useRunningFn(async () => {
    const emails = recipientsToAdd.map(({ email }) => email);
    const { isSuccess } = await onChangeItems({ emails, permission: newPermission });
    // Others may have been chosen meanwhile.
    if (isSuccess)
      setRecipientsToAdd((current) => current.filter(({ email }) => !emails.includes(email)));
  });

  const edits = use(UnsavedEditsContext);
  const unfinished = useUnfinishedEntry<readonly Person[]>(edits);
  const form = useMemo(
    () => ({ recipientsToAdd, newPermission }),
    [recipientsToAdd, newPermission],
  );
  useFormBackup<typeof form>({
    id: `contactsShare:${folderId}`,
    edits,
    readContent: () => ({ ...form, recipientsToAdd: unfinished.read() ?? recipientsToAdd }),
    values: form,
    restore(kept) {
      setRecipientsToAdd((current) => uniqueByEmail([...kept.recipientsToAdd, ...current]));
      if (newPermission === ContactFolderPermission.Read) setNewPermission(kept.newPermission);
    },
  });
  useTrackUnsavedEdits(recipientsToAdd.length > 0 || unfinished.exists, { isSaving: isSharing });

  return (
    <>
      <ButtonRow>
        <CorVaneButton icon={<AddIcon size={14} />} onClick={pick}>
          {t('people.share.addPeople')}
        </CorVaneButton>
        {selectedList.length > 0 && (
          <>
            <PermissionDropdown
              permissionList={permissionList}
              onPermissionClick={(permission) =>
                onChangeItems({ emails: selectedList, permission })
              }
            >
              <CorVaneButton aria-haspopup="menu">
                {t('people.share.changeAccess')}
                <DownArrowIcon size={12} />
              </CorVaneButton>
            </PermissionDropdown>
            <CorVaneButton danger onClick={() => onRemoveItems({ emails: selectedList })}>
              {t('misctext.share.to.delete')}
            </CorVaneButton>
          </>
        )}
      </ButtonRow>
      {recipientsToAdd.length > 0 && (
        <Pending>
          <RoleSettingItem
            roleTitle={recipientsToAdd
              .map(({ name, email }) => name || email)
              .join(listSeparator())}
            permission={newPermission}
            permissionList={permissionList}
            onPermissionChange={async (permission) => setNewPermission(permission)}
          />
          <ButtonRow>
            <CorVaneButton type="primary" loading={isSharing} onClick={() => share()}>
              {t('people.share.confirm')}
            </CorVaneButton>
            <CorVaneButton onClick={() => setRecipientsToAdd([])}>
              {t('misctext.cancel')}
            </CorVaneButton>
          </ButtonRow>
        </Pending>
      )}
      <Shares>
        {shareList.length === 0 && <Hint>{t('people.share.nobody')}</Hint>}
        {shareList.map(({ email, name, permission }) => (
          <RoleSettingItem
            key={email}
            roleTitle={
              <CorVaneCheckbox
                checked={selectedList.includes(email)}
                onChange={() => toggle(email)}
              >
                <span title={email}>{name || email}</span>
              </CorVaneCheckbox>
            }
            permission={permission}
            permissionList={permissionList}
            onPermissionChange={(chosen) => onChangeItems({ emails: [email], permission: chosen })}
          />
        ))}
      </Shares>
      {modalPlaceholder}
    </>
  );
}
