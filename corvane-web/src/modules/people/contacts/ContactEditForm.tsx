import { Form, Input, type InputRef } from 'antd';
import { CorVaneButton, useRunningFn } from 'corvane-component';
import type { CreationForm } from 'corvane-core-sdk';
import { isEmailAddress } from 'corvane-spec';
import { type KeyboardEvent, use, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { DayPicker } from '#web/components/dateTime/DayPicker.tsx';
import { RetryNotice, Select, useFocusReturn } from '#web/components/index.ts';
import {
  UnsavedEditsContext,
  useFirstFocus,
  useFormBackup,
  useTrackUnsavedEdits,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { hasJustRefused } from '#web/utils/index.ts';
import { useContactsFoldersInfo } from '../data/listHooks.ts';
import { getContactFolderName, sortContactFolderList } from '../peopleNavigation.ts';
import { FormButtons } from '../tab/paneParts.tsx';
import {
  buildDisplayNameOptions,
  type ContactFormValues,
  contactFieldTitles,
  dateFieldNames,
  fromStoredEdits,
  getUsualOptionIndex,
  isFamilyNameFirst,
  type StoredEdits,
  textFieldNames,
  toStoredEdits,
} from './contactFormValues.ts';
import { isFilingFolder } from './storedContact.ts';

const Fields = styled.div`
  display: grid;
  grid-template-columns: repeat(auto-fit, minmax(max(200px, 40%), 1fr));
  gap: 0 16px;
`;

const DateFields = styled.div`
  display: contents;
`;

/** Enter in a date field is for its calendar, which doesn't keep it from submitting the form. */
function keepFormOpen(event: KeyboardEvent) {
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement) event.preventDefault();
}

const byLabel = { optionFilterProp: 'label' };
const trimmed = (text = '') => text.trim();

/** The display name follows the names, in the form that it had, unless the user has another. */
function followNames(
  name: string | undefined,
  before: string[],
  after: string[],
  usualIndex: number,
) {
  if (name && !before.includes(name)) return name;
  const index = name && before.length > 1 ? before.indexOf(name) : usualIndex;
  return after[index] ?? after[0];
}

export function ContactEditForm({
  backupId,
  defaultValues = {},
  onSubmit,
  onCancel,
}: {
  /** Names the form in the backups on this computer. */
  backupId: string;
  defaultValues?: ContactFormValues;
  onSubmit: (values: ContactFormValues, creation: CreationForm) => Promise<void>;
  onCancel: () => void;
}) {
  const { t, i18n } = useTranslation();
  useFocusReturn();
  const [form] = Form.useForm<ContactFormValues>();
  const [isChanged, setIsChanged] = useState(false);
  const [isSaving, submit] = useRunningFn(onSubmit);
  const edits = use(UnsavedEditsContext);
  const creation = useFormBackup<StoredEdits>({
    id: backupId,
    edits,
    readContent: () => toStoredEdits(form.getFieldsValue(true), defaultValues),
    restore(kept) {
      const typed = toStoredEdits(form.getFieldsValue(true), defaultValues);
      const restored = fromStoredEdits({ ...kept, ...typed });
      // The response to a save may have got lost.
      if (Object.keys(toStoredEdits(restored, defaultValues)).length === 0) return;
      form.setFieldsValue(restored);
      previousOptions.current = toOptions({ ...defaultValues, ...restored });
      setIsChanged(true);
    },
  });
  const fieldsRef = useTrackUnsavedEdits(isChanged, { isSaving });
  const folders = useContactsFoldersInfo({ scenario: 'read-write' });
  const toOptions = ({ firstName, lastName }: ContactFormValues) =>
    buildDisplayNameOptions({ firstName: trimmed(firstName), lastName: trimmed(lastName) });
  const nameOptions = toOptions({
    firstName: Form.useWatch('firstName', form),
    lastName: Form.useWatch('lastName', form),
  });
  const previousOptions = useRef(toOptions(defaultValues));

  const firstField = useFirstFocus<InputRef>();

  function handleChange(changed: ContactFormValues, values: ContactFormValues) {
    setIsChanged(true);
    edits.mark();
    form.setFields([{ name: 'email', errors: [] }]);
    if (!('firstName' in changed || 'lastName' in changed)) return;
    const options = toOptions(values);
    const name = followNames(
      values.name,
      previousOptions.current,
      options,
      getUsualOptionIndex(values, i18n.language),
    );
    form.setFieldValue('name', name || undefined);
    previousOptions.current = options;
  }

  async function validateEmail(_: unknown, typed: string | undefined) {
    const email = trimmed(typed);
    if (!email && !form.getFieldValue('name')) throw new Error(t('people.contacts.nameOrEmail'));
    const isStored = email === defaultValues.email;
    if (email && !isStored && !isEmailAddress(email)) throw new Error(t('misctext.emailInvalid'));
  }

  const nameFields = isFamilyNameFirst(i18n.language)
    ? (['lastName', 'firstName'] as const)
    : (['firstName', 'lastName'] as const);

  return (
    <Form
      form={form}
      name="contact"
      layout="vertical"
      colon={false}
      autoComplete="off"
      scrollToFirstError={{ focus: true, block: 'center' }}
      initialValues={defaultValues}
      onValuesChange={handleChange}
      onFinish={(values) =>
        isSaving ||
        hasJustRefused() ||
        submit({ ...values, email: trimmed(values.email) }, creation)
      }
    >
      <Fields ref={fieldsRef}>
        {nameFields.map((field, index) => (
          <Form.Item key={field} name={field} label={t(`people.contacts.field.${field}`)}>
            <Input ref={index === 0 ? firstField : undefined} />
          </Form.Item>
        ))}
        <Form.Item name="name" label={t('people.contacts.field.displayName')}>
          {/* A button to clear it would be the next stop of the Tab key, before the address. */}
          <Select
            showSearch={byLabel}
            options={[...new Set([...nameOptions, defaultValues.name])]
              .filter(Boolean)
              .map((value) => ({ value, label: value }))}
          />
        </Form.Item>
        <Form.Item
          name="email"
          label={t('contact.person.info.title.email')}
          validateTrigger="onSubmit"
          rules={[{ validator: validateEmail }]}
        >
          <Input spellCheck={false} />
        </Form.Item>
        <Form.Item
          name="tagIds"
          label={t('people.contacts.field.folders')}
          extra={folders.error && <RetryNotice onRetry={folders.reload} />}
          style={{ gridColumn: '1 / -1' }}
        >
          <Select
            allowClear
            mode="multiple"
            showSearch={byLabel}
            loading={folders.isLoading}
            // Otherwise a folder's id shows until its name has loaded.
            labelRender={({ label }) => label ?? '…'}
            placeholder={t('people.contacts.addContact.chooseGroup')}
            options={sortContactFolderList(folders.dataList)
              .filter(({ id }) => isFilingFolder(id))
              .map((folder) => ({ value: folder.id, label: getContactFolderName(folder, t) }))}
          />
        </Form.Item>
        {textFieldNames.map((field) => (
          <Form.Item key={field} name={field} label={t(contactFieldTitles[field])}>
            {field === 'note' ? <Input.TextArea autoSize={{ maxRows: 8 }} /> : <Input />}
          </Form.Item>
        ))}
        <DateFields onKeyDown={keepFormOpen}>
          {dateFieldNames.map((field) => (
            <Form.Item key={field} name={field} label={t(contactFieldTitles[field])}>
              <DayPicker
                isPast
                allowClear={false}
                format={t('datetime.format.ymdwd')}
                style={{ width: '100%' }}
              />
            </Form.Item>
          ))}
        </DateFields>
      </Fields>
      <FormButtons>
        <CorVaneButton type="primary" htmlType="submit" loading={isSaving}>
          {t('misctext.save')}
        </CorVaneButton>
        <CorVaneButton onClick={onCancel}>{t('misctext.cancel')}</CorVaneButton>
      </FormButtons>
    </Form>
  );
}
