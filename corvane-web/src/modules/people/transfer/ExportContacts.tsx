/*
 * Lets the user export contact folders as one CSV or vCard file. The outer component loads and
 * sorts the folders and deals with failure, waiting and an empty list. Only then does it mount the
 * inner one, which holds the choices and hands a download URL to the host.
 */
import { Radio } from 'antd';
import { CorVaneButton, CorVaneCheckboxGroup, useRunningFn } from 'corvane-component';
import type { ContactFolder } from 'corvane-core-sdk';
import { ContactsSystemFolderIds } from 'corvane-interface';
import { useState } from 'react';
import { styled } from 'styled-components';
import { SpinLoading } from '#web/components/index.ts';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useContactsFoldersInfo } from '../data/listHooks.ts';
import { getContactFolderName, sortContactFolderList } from '../peopleNavigation.ts';
import { ButtonRow, DetailPane, Hint, LoadFailure } from '../tab/paneParts.tsx';

const Folders = styled(CorVaneCheckboxGroup<string>)`
  flex-direction: column;
`;

interface ExportProps {
  onClose: () => void;
}

/**
 * Expects a loaded list that is not empty. With no folder ticked the start button is disabled, so
 * an export names at least one folder.
 */
function ExportContactsContent({ folders, onClose }: ExportProps & { folders: ContactFolder[] }) {
  const { t } = useTranslation();
  const { accountId, peopleSDK } = useCoreSDK();
  const { downloadFile } = useUserAgent();
  const [format, setFormat] = useState<'csv' | 'vcf'>('csv');
  // Shared folders are offered but start unticked: of an own folder `a` and a shared folder `b`,
  // only `a` is selected. The initialiser runs once per mount, so a later change of `folders`
  // leaves the user's choice alone.
  const [folderIds, setFolderIds] = useState(() =>
    folders.filter(({ isShared }) => !isShared).map(({ id }) => id),
  );
  // The URL and the file name both read `format` from the current render, so the extension matches
  // the content asked for: `vcf` gives a name ending in `.vcf`. While the download call runs,
  // `isExporting` keeps the button in its loading state.
  const [isExporting, exportContacts] = useRunningFn(() =>
    downloadFile(
      accountId,
      peopleSDK.getExportContactsUrl({ folderIds, format }),
      `${t('people.contact.export.fileName')}.${format}`,
    ),
  );
  return (
    <>
      <h3>{t('people.contacts.field.folders')}</h3>
      <Folders
        value={folderIds}
        options={folders.map((it) => ({ value: it.id, label: getContactFolderName(it, t) }))}
        onChange={setFolderIds}
      />
      <h3>{t('people.contact.export.format')}</h3>
      <Radio.Group
        aria-label={t('people.contact.export.format')}
        value={format}
        options={[
          { value: 'csv', label: t('people.contact.export.format.csv') },
          { value: 'vcf', label: t('people.contact.export.format.vcf') },
        ]}
        onChange={({ target }) => setFormat(target.value)}
      />
      <ButtonRow style={{ marginTop: 8 }}>
        <CorVaneButton
          type="primary"
          loading={isExporting}
          disabled={folderIds.length === 0}
          onClick={() => exportContacts()}
        >
          {t('people.contact.export.start')}
        </CorVaneButton>
        <CorVaneButton onClick={onClose}>{t('misctext.close')}</CorVaneButton>
      </ButtonRow>
    </>
  );
}

export function ExportContacts(props: ExportProps) {
  const { t } = useTranslation();
  const { dataList, isLoading, error, reload } = useContactsFoldersInfo();
  // The folder of all mail contacts is taken out here, so an account that has nothing else gets
  // the hint for an empty list.
  const folders = sortContactFolderList(dataList).filter(
    ({ id }) => id !== ContactsSystemFolderIds.AllMailContacts,
  );

  function renderContent() {
    const text = t('people.contact.getGroupList.failed');
    // The order matters: a failed or unfinished load can also have an empty list, and would
    // otherwise be shown as "no folders". The content comes last because it takes its first
    // selection from the complete list.
    if (error) return <LoadFailure error={error} text={text} reload={reload} />;
    if (isLoading) return <SpinLoading />;
    if (folders.length === 0) return <Hint>{t('people.contact.export.groupList.empty')}</Hint>;
    return <ExportContactsContent {...props} folders={folders} />;
  }

  return (
    <DetailPane>
      <h2>{t('people.contact.export')}</h2>
      {renderContent()}
    </DetailPane>
  );
}
