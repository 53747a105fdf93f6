import { Form, Input, type InputRef } from 'antd';
import { CorVaneButton, CorVaneCheckbox, useRunningFn } from 'corvane-component';
import type { CreationForm } from 'corvane-core-sdk';
import { MailGroupAuthority } from 'corvane-interface';
import { isEmailAddress, mailBoxToPerson, type Person, personToMailBox } from 'corvane-spec';
import type { ParseKeys } from 'i18next';
import { use, useMemo, useRef, useState } from 'react';
import { Select, useFocusReturn } from '#web/components/index.ts';
import {
  diffPeople,
  editPeople,
  type PeopleEdits,
  UnsavedEditsContext,
  useFirstFocus,
  useFormBackup,
  useGrayConfig,
  useTrackUnsavedEdits,
  useUnfinishedEntry,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { hasJustRefused } from '#web/utils/index.ts';
import { ContactSelectInput } from '../contactSelect/ContactSelectInput.tsx';
import { describeNonAddresses } from '../contactSelect/describeNonAddresses.ts';
import { FormButtons } from '../tab/paneParts.tsx';
import { AddressInput } from './AddressInput.tsx';

export interface MailGroupFormValues {
  mailGroupName: string;
  localPart: string;
  authority: MailGroupAuthority;
  adminList: readonly Person[];
  needApprove: boolean;
  approverList: readonly Person[];
  contactShare: boolean;
  newMemberNotice: boolean;
  memberExitNeedApprove: boolean;
  mailGroupWhiteList: readonly Person[];
  memberOnlyVisibleToAdmin?: boolean;
}

export const authorityTitles: Record<MailGroupAuthority, ParseKeys> = {
  [MailGroupAuthority.ALL]: 'contact.mailgroup.authority.all',
  [MailGroupAuthority.DOMAIN]: 'contact.mailgroup.authority.domain',
  [MailGroupAuthority.MAILGROUP]: 'contact.mailgroup.authority.members',
  [MailGroupAuthority.WIHTELIST]: 'contact.mailgroup.authority.whiteList',
};

export const newGroupValues: MailGroupFormValues = {
  mailGroupName: '',
  localPart: '',
  authority: MailGroupAuthority.DOMAIN,
  adminList: [],
  needApprove: false,
  approverList: [],
  contactShare: true,
  newMemberNotice: false,
  memberExitNeedApprove: false,
  mailGroupWhiteList: [],
};

const listNames = ['adminList', 'approverList', 'mailGroupWhiteList'] as const;
type ListName = (typeof listNames)[number];

/** What has been changed of a group's settings, for a form that may begin with newer ones. */
type KeptChanges = Partial<MailGroupFormValues> & {
  lists?: Partial<Record<ListName, PeopleEdits>>;
};

function toKeptChanges(
  changes: Partial<MailGroupFormValues>,
  saved: MailGroupFormValues,
): KeptChanges {
  const kept: KeptChanges = { ...changes };
  for (const name of listNames) {
    const list = changes[name];
    if (list) kept.lists = { ...kept.lists, [name]: diffPeople(saved[name], list) };
    delete kept[name];
  }
  return kept;
}

function fromKeptChanges({ lists = {}, ...changes }: KeptChanges, saved: MailGroupFormValues) {
  const restored: Partial<MailGroupFormValues> = changes;
  for (const name of listNames) {
    const edits = lists[name];
    if (edits) restored[name] = editPeople(saved[name], edits);
  }
  return restored;
}

function ContactSelectFormInput({
  value,
  onChange,
  onTyping,
  ...naming
}: {
  value?: readonly Person[];
  onChange?: (people: Person[]) => void;
  onTyping: (people: Person[] | undefined) => void;
  id?: string;
  'aria-label': string;
}) {
  const mailboxes = useMemo(() => (value ?? []).map(personToMailBox), [value]);
  return (
    <ContactSelectInput
      {...naming}
      value={mailboxes}
      onChange={(next) => onChange?.(next.map(mailBoxToPerson))}
      onTyping={(typed) => onTyping(typed?.map(mailBoxToPerson))}
    />
  );
}

export function MailGroupBasicSettingsForm({
  domain,
  savedValues,
  onSubmit,
  onCancel,
}: {
  domain: string;
  /** Of an existing group, whose address cannot change. */
  savedValues?: MailGroupFormValues;
  onSubmit: (values: MailGroupFormValues, creation: CreationForm) => Promise<void>;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  useFocusReturn();
  const [form] = Form.useForm<MailGroupFormValues>();
  const [isChanged, setIsChanged] = useState(false);
  const [isSaving, submit] = useRunningFn(onSubmit);
  const nameField = useFirstFocus<InputRef>(!savedValues);
  const edits = use(UnsavedEditsContext);
  const [initialValues] = useState(savedValues ?? newGroupValues);
  /** Others may have changed the rest by the time they come back. */
  const changes = useRef<Partial<MailGroupFormValues>>({});
  const unfinished = useUnfinishedEntry<Partial<MailGroupFormValues>>(edits);
  function noteChanges(changed: Partial<MailGroupFormValues>) {
    Object.assign(changes.current, changed);
    setIsChanged(true);
    edits.mark();
  }
  const creation = useFormBackup({
    id: `mailGroup:${savedValues ? `${savedValues.localPart}@${domain}` : 'new'}`,
    edits,
    readContent: () => toKeptChanges({ ...changes.current, ...unfinished.read() }, initialValues),
    restore(kept) {
      const restored = { ...fromKeptChanges(kept, initialValues), ...changes.current };
      form.setFieldsValue(restored);
      noteChanges(restored);
    },
  });
  const fieldsRef = useTrackUnsavedEdits(isChanged || unfinished.exists, { isSaving });
  const hasWhiteList = Form.useWatch('authority', form) === MailGroupAuthority.WIHTELIST;
  const hasApprovers = Form.useWatch('needApprove', form);
  const canHideMembers = useGrayConfig().gray_enable_mail_group_info_open_api === 'true';

  const rule = (isValid: (text: string) => boolean, key: ParseKeys) => ({
    async validator(_: unknown, text = '') {
      if (!isValid(text)) throw new Error(t(key));
    },
  });
  /**
   * A backup can bring back somebody whose address was still being typed. What the group has already is
   * the service's to judge.
   */
  const halfNamesRule = (list: ListName) => ({
    async validator(_: unknown, people: readonly Person[]) {
      const { added } = diffPeople(initialValues[list], people);
      const mistake = describeNonAddresses(
        t,
        added.map(({ email }) => email),
      );
      if (mistake) throw new Error(mistake);
    },
  });
  // Hidden lists stay in the form, so that saving keeps them.
  const people = (name: ListName, key: ParseKeys, isShown = true) => (
    <Form.Item<MailGroupFormValues>
      name={name}
      label={t(key)}
      hidden={!isShown}
      rules={isShown ? [halfNamesRule(name)] : undefined}
    >
      <ContactSelectFormInput
        aria-label={t(key)}
        onTyping={(typed) => unfinished.note(typed && { [name]: typed })}
      />
    </Form.Item>
  );
  const option = (
    name: Exclude<keyof MailGroupFormValues, `${string}List` | 'mailGroupName' | 'localPart'>,
  ) => (
    <Form.Item name={name} valuePropName="checked" style={{ marginBottom: 8 }}>
      <CorVaneCheckbox>{t(`contact.mailgroup.basic.settings.${name}`)}</CorVaneCheckbox>
    </Form.Item>
  );

  return (
    <Form
      form={form}
      name="mailGroup"
      layout="vertical"
      colon={false}
      autoComplete="off"
      scrollToFirstError={{ focus: true, block: 'center' }}
      initialValues={initialValues}
      onValuesChange={noteChanges}
      onFinish={(values) => isSaving || hasJustRefused() || submit(values, creation)}
    >
      <div ref={fieldsRef}>
        <Form.Item
          name="mailGroupName"
          label={t('misctext.name')}
          rules={[rule((name) => name.trim() !== '', 'misctext.name.empty.err')]}
        >
          <Input ref={nameField} />
        </Form.Item>
        <Form.Item
          name="localPart"
          label={t('contact.mailgroup.basic.settings.address')}
          rules={[
            rule(
              (localPart) => isEmailAddress(`${localPart.trim()}@${domain}`),
              'misctext.emailInvalid',
            ),
          ]}
        >
          <AddressInput domain={domain} disabled={Boolean(savedValues)} />
        </Form.Item>
        {people('adminList', 'contact.mailgroup.basic.settings.admins')}
        <Form.Item name="authority" label={t('contact.mailgroup.basic.settings.authority')}>
          <Select
            options={Object.entries(authorityTitles).map(([value, key]) => ({
              value,
              label: t(key),
            }))}
          />
        </Form.Item>
        {people('mailGroupWhiteList', 'contact.mailgroup.basic.settings.whiteList', hasWhiteList)}
        {option('needApprove')}
        {people(
          'approverList',
          'contact.mailgroup.basic.settings.approvers',
          Boolean(hasApprovers),
        )}
        {option('contactShare')}
        {option('newMemberNotice')}
        {option('memberExitNeedApprove')}
        {canHideMembers && option('memberOnlyVisibleToAdmin')}
      </div>
      <FormButtons style={{ marginTop: 16 }}>
        <CorVaneButton type="primary" htmlType="submit" loading={isSaving}>
          {t(savedValues ? 'misctext.save' : 'people.create')}
        </CorVaneButton>
        <CorVaneButton onClick={onCancel}>{t('misctext.cancel')}</CorVaneButton>
      </FormButtons>
    </Form>
  );
}
