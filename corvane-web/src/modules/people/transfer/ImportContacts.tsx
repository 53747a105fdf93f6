/*
 * Takes the user from choosing a contacts file to the result of its import. The form collects the
 * file, its charset and the options, and submitting it starts a task whose presence in the state
 * replaces the form with the result. Once the task is complete, further buttons close the pane or
 * drop the task, which brings back a fresh form.
 */
import { Form, Radio } from 'antd';
import { CorVaneButton, useReactiveValue } from 'corvane-component';
import type { ContactImportParams, ContactImportTaskReactiveModel } from 'corvane-core-sdk';
import { ContactsSystemFolderIds } from 'corvane-interface';
import { useState } from 'react';
import { Select } from '#web/components/index.ts';
import { useFirstFocus } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { selectFiles } from '#web/utils/index.ts';
import { useContactsFoldersInfo } from '../data/listHooks.ts';
import { getContactFolderName, sortContactFolderList } from '../peopleNavigation.ts';
import { ButtonRow, DetailPane, Hint } from '../tab/paneParts.tsx';
import { detectCharset } from './detectCharset.ts';
import { ImportResult } from './ImportResult.tsx';
import { useStartImport } from './useStartImport.ts';

const { AllMailContacts, UnGrouped } = ContactsSystemFolderIds;

function ImportForm(props: {
  /**
   * Receives the form's fields merged with the file and its charset. It is not called while no
   * file is chosen, even if the form is submitted by keyboard.
   */
  onSubmit: (params: ContactImportParams) => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  // File and charset are one state, so a newly chosen file is never submitted with the charset of
  // the one before.
  const [source, setSource] = useState<{ file: File; charset: string }>();
  // Contacts are written to the chosen folder, so the request is for folders in the `read-write`
  // scenario.
  const folders = useContactsFoldersInfo({ scenario: 'read-write' }).dataList;

  async function chooseFile() {
    const [file] = await selectFiles({ multiple: false, accept: ['csv', 'vcf'] });
    // Without a file the earlier choice stays. The charset is awaited first, so for a first file
    // the submit button is enabled only when both are known.
    if (file) setSource({ file, charset: await detectCharset(file, navigator.language) });
  }

  return (
    <Form<Omit<ContactImportParams, 'file'>>
      name="import"
      layout="vertical"
      colon={false}
      initialValues={{ groupId: UnGrouped, repeat: 'skip' }}
      onFinish={(options) => source && props.onSubmit({ ...options, ...source })}
    >
      <Form.Item>
        <ButtonRow>
          <CorVaneButton onClick={chooseFile}>{t('people.contact.import.choose')}</CorVaneButton>
          {source ? source.file.name : <Hint>{t('people.contact.import.formats')}</Hint>}
        </ButtonRow>
      </Form.Item>
      <Form.Item name="groupId" label={t('people.contact.import.folder')}>
        <Select
          style={{ maxWidth: 360 }}
          options={sortContactFolderList(folders)
            .filter(({ id }) => id !== AllMailContacts)
            .map((folder) => ({ value: folder.id, label: getContactFolderName(folder, t) }))}
        />
      </Form.Item>
      <Form.Item name="repeat" label={t('people.contact.import.repeat')}>
        <Radio.Group
          aria-label={t('people.contact.import.repeat')}
          options={[
            { value: 'skip', label: t('people.contact.import.repeat.skip') },
            { value: 'overwrite', label: t('people.contact.import.repeat.overwrite') },
          ]}
        />
      </Form.Item>
      <ButtonRow>
        <CorVaneButton type="primary" htmlType="submit" disabled={!source}>
          {t('people.contact.import.start')}
        </CorVaneButton>
        <CorVaneButton onClick={props.onCancel}>{t('misctext.cancel')}</CorVaneButton>
      </ButtonRow>
    </Form>
  );
}

/**
 * Mounted only when the import is complete, which is the moment the close button asks for the
 * focus; the form that had it is gone by then.
 */
function FurtherSteps(props: Record<'onClose' | 'onRestart', () => void>) {
  const { t } = useTranslation();
  return (
    <ButtonRow>
      <CorVaneButton ref={useFirstFocus<HTMLButtonElement>()} onClick={props.onClose}>
        {t('misctext.close')}
      </CorVaneButton>
      <CorVaneButton onClick={props.onRestart}>{t('people.contact.import.another')}</CorVaneButton>
    </ButtonRow>
  );
}

export function ImportContacts({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  const startImport = useStartImport();
  // Undefined means that the form is shown. Resetting it unmounts the result and mounts a new
  // form, with no file and the default options.
  const [task, setTask] = useState<ContactImportTaskReactiveModel>();
  // Called without a task too, since a hook cannot be conditional; the buttons below therefore
  // also check `task`.
  const { isComplete } = useReactiveValue(task);
  return (
    <DetailPane>
      <h2>{t('people.contact.import')}</h2>
      {task ? (
        <ImportResult task={task} />
      ) : (
        <ImportForm onSubmit={(params) => setTask(startImport(params))} onCancel={onClose} />
      )}
      {task && isComplete && (
        <FurtherSteps onClose={onClose} onRestart={() => setTask(undefined)} />
      )}
    </DetailPane>
  );
}
