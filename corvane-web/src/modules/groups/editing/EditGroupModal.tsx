import { Form, Input } from 'antd';
import { CorVaneButton, useRunningFn } from 'corvane-component';
import type { CreationForm } from 'corvane-core-sdk';
import { mailBoxToPerson, type Person, personToMailBox } from 'corvane-spec';
import { useId, useMemo, useState } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import {
  diffPeople,
  editPeople,
  mergeKept,
  useFormBackup,
  useFormBackups,
  useTrackUnsavedEdits,
  useUnfinishedEntry,
  useUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  AddressInput,
  ContactSelectInput,
  describeNonAddresses,
  PeopleNavKey,
  useMailGroupDomain,
  usePeoplePicker,
} from '#web/modules/people/index.ts';
import type { Group } from '../groupHooks.ts';

/** "createGroupSuccess": the group exists, but its members were not saved. */
export type SubmitStatus = 'error' | 'createGroupSuccess' | 'success';

export interface SubmitRequest extends Group {
  groupMembers: readonly Person[];
  groupEmailDomain: string;
  lastSubmitStatus?: SubmitStatus;
  creation: CreationForm;
}

export interface EditGroupModalOptions {
  title: string;
  disableNameInput?: boolean;
  disableEmailInput?: boolean;
  /** Leaves out the line that says who will administer the group. */
  disableAdminInput?: boolean;
  initialInfo?: {
    initialGroupName: string;
    initialGroupEmail: string;
    initialGroupMembers: readonly Person[];
  };
  onSubmit: (request: SubmitRequest) => Promise<{ submitStatus: SubmitStatus }>;
}

interface GroupForm {
  name: string;
  localPart: string;
  groupMembers: readonly Person[];
  lastSubmitStatus?: SubmitStatus;
}

export function EditGroupModal({
  title,
  initialInfo,
  onSubmit,
  onFinish,
  ...locks
}: EditGroupModalOptions & { onFinish: () => void }) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const id = useId();
  const [initialLocalPart = '', initialDomain] = initialInfo?.initialGroupEmail.split('@') ?? [];
  const newDomain = useMailGroupDomain();
  const groupEmailDomain = initialDomain ?? newDomain ?? '';
  const [initial] = useState<GroupForm>(() => ({
    name: initialInfo?.initialGroupName ?? '',
    localPart: initialLocalPart,
    groupMembers: initialInfo?.initialGroupMembers ?? [],
  }));
  const [form, setForm] = useState(initial);
  const { name, localPart, groupMembers, lastSubmitStatus } = form;
  const change = (changes: Partial<GroupForm>) =>
    setForm((current) => ({ ...current, ...changes }));
  const edits = useUnsavedEdits();
  const backupId = `group:${initialInfo?.initialGroupEmail ?? 'new'}`;
  const backups = useFormBackups();
  const unfinishedMembers = useUnfinishedEntry<readonly Person[]>(edits);
  const creation = useFormBackup({
    id: backupId,
    edits,
    readContent() {
      const members = unfinishedMembers.read() ?? groupMembers;
      const { added, removed } = diffPeople(initial.groupMembers, members);
      return { ...form, groupMembers: added, removedMembers: removed };
    },
    values: form,
    restore({ removedMembers, ...kept }) {
      const members = { added: kept.groupMembers, removed: removedMembers };
      const restored = { ...kept, groupMembers: editPeople(initial.groupMembers, members) };
      setForm((current) => mergeKept(current, restored, initial));
    },
  });
  const { pickPeople, modalPlaceholder } = usePeoplePicker(t('group.add.member'), [
    PeopleNavKey.Directory,
  ]);
  const mailboxes = useMemo(() => groupMembers.map(personToMailBox), [groupMembers]);

  const isCreated = lastSubmitStatus === 'createGroupSuccess';
  const isNameLocked = locks.disableNameInput || isCreated;
  const isEmailLocked = locks.disableEmailInput || isCreated;

  function findMistake(): string | undefined {
    if (!isNameLocked && !name.trim()) return t('group.name.empty.err');
    if (!isEmailLocked && !localPart.trim()) return t('group.email.empty.err');
    return describeNonAddresses(
      t,
      groupMembers.map(({ email }) => email),
    );
  }

  const [isSubmitting, submit] = useRunningFn(async () => {
    const mistake = findMistake();
    if (mistake) return void message.error(mistake);
    const { submitStatus } = await onSubmit({
      groupName: name.trim(),
      groupEmail: `${localPart.trim()}@${groupEmailDomain}`,
      groupMembers,
      groupEmailDomain,
      lastSubmitStatus,
      creation,
    });
    change({ lastSubmitStatus: submitStatus });
    if (submitStatus !== 'success') return;
    edits.clear();
    // A dialog that was closed while it saved has left its backup, in case the save fails.
    void backups.remove(backupId);
    onFinish();
  });

  const hasEdits =
    name !== initial.name ||
    localPart !== initial.localPart ||
    groupMembers !== initial.groupMembers ||
    unfinishedMembers.exists;
  useTrackUnsavedEdits(hasEdits, { isSaving: isSubmitting, ownEdits: edits });

  async function pick() {
    const picked = await pickPeople(groupMembers, unfinishedMembers.note);
    if (picked) change({ groupMembers: picked });
  }

  const submitByEnter = () => isSubmitting || submit();
  return (
    <CorVaneModal
      open
      size={560}
      titleOption={{ title, closable: true }}
      okText={t(initialInfo ? 'misctext.save' : 'people.create')}
      okButtonProps={{ loading: isSubmitting }}
      onOk={() => submit()}
      onCancel={() => (isSubmitting ? onFinish() : edits.confirmLeave(onFinish))}
    >
      <Form layout="vertical" colon={false} component="div">
        <Form.Item label={t('misctext.name')} htmlFor={`${id}name`}>
          <Input
            id={`${id}name`}
            autoFocus
            value={name}
            disabled={isNameLocked}
            readOnly={isSubmitting}
            onChange={({ target }) => change({ name: target.value })}
            onPressEnter={submitByEnter}
          />
        </Form.Item>
        <Form.Item label={t('group.label.address')} htmlFor={`${id}address`}>
          <AddressInput
            id={`${id}address`}
            domain={groupEmailDomain}
            value={localPart}
            disabled={isEmailLocked}
            readOnly={isSubmitting}
            onChange={({ target }) => change({ localPart: target.value })}
            onPressEnter={submitByEnter}
          />
        </Form.Item>
        <Form.Item
          label={t('people.card.members')}
          extra={!locks.disableAdminInput && t('group.create.administrator')}
          style={{ marginBottom: 12 }}
        >
          <ContactSelectInput
            aria-label={t('people.card.members')}
            value={mailboxes}
            onChange={(next) => change({ groupMembers: next.map(mailBoxToPerson) })}
            onTyping={(typed) => unfinishedMembers.note(typed?.map(mailBoxToPerson))}
          />
        </Form.Item>
        <CorVaneButton onClick={pick}>{t('group.pick.members')}</CorVaneButton>
      </Form>
      {modalPlaceholder}
    </CorVaneModal>
  );
}
