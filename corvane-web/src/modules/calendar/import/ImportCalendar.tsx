import { CorVaneButton, UpwardArrowIcon, useRunningFn } from 'corvane-component';
import { canWriteCalendarFolder } from 'corvane-core-sdk';
import { DefaultCalendarFolderId } from 'corvane-interface';
import { getFileExtensionByName } from 'corvane-spec';
import { type DragEvent, useId, useState } from 'react';
import { styled } from 'styled-components';
import { DropZone, Select } from '#web/components/index.ts';
import { useDropFileHelper } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { selectFiles } from '#web/utils/index.ts';
import { Note, TextLink } from '../event/eventLayout.ts';
import { useCalendarFolder } from '../folders/useCalendarFolder.ts';
import { Buttons, Centered } from './importLayout.ts';

const allowedExtesions = ['ics', 'ICS'];

export type ImportRequest = { calendarId: string; file: File };

const FileArea = styled(Centered)`
  gap: 4px;
  padding: 8px;
  border: 1px dashed ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusPrimary};
`;

export function DropFileIndicator({ allowedFileType }: { allowedFileType: boolean }) {
  const { t } = useTranslation();
  const cursor = allowedFileType ? 'copy' : 'not-allowed';
  return (
    <DropZone $isEntered={allowedFileType} style={{ inset: -1, cursor }}>
      <UpwardArrowIcon size={14} />
      {t(allowedFileType ? 'calendar.import.drop.file' : 'calendar.import.onlysupport.ics.file')}
    </DropZone>
  );
}

/** File names are hidden until the drop, and some systems report no type for a calendar file. */
const mayBeCalendar = ({ dataTransfer }: DragEvent) =>
  ['', 'text/calendar'].includes(dataTransfer.items[0]?.type ?? '');

export function ImportCalendar({
  onSubmit,
  onCancel,
}: {
  onSubmit: (request: ImportRequest) => Promise<void>;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const selectId = useId();
  const { folders = [] } = useCalendarFolder().value;
  const [calendarId, setCalendarId] = useState<string>(DefaultCalendarFolderId);
  const [file, setFile] = useState<File>();
  const [allowedFileType, setAllowedFileType] = useState(true);
  const [isImporting, submit] = useRunningFn(onSubmit);
  const { dropZoneProps, isDraggingOverDropZone } = useDropFileHelper({
    onDrop({ dataTransfer: { files } }) {
      const extension = files[0] && getFileExtensionByName(files[0].name);
      if (extension && allowedExtesions.includes(extension) && !isImporting) setFile(files[0]);
    },
  });

  async function choose() {
    const [chosen] = await selectFiles({ multiple: false, accept: allowedExtesions });
    if (chosen) setFile(chosen);
  }

  return (
    <>
      <div style={{ display: 'flex', alignItems: 'center', gap: 12 }}>
        <label htmlFor={selectId}>{t('calendar.import.target')}</label>
        <Select
          id={selectId}
          style={{ flex: 1, minWidth: 0 }}
          disabled={isImporting}
          value={calendarId}
          options={folders
            .filter(canWriteCalendarFolder)
            .map(({ id, name }) => ({ value: id, label: name }))}
          onChange={setCalendarId}
        />
      </div>
      <FileArea
        {...dropZoneProps}
        onDragEnterCapture={(event) => setAllowedFileType(mayBeCalendar(event))}
      >
        {file ? <strong>{file.name}</strong> : <Note>{t('calendar.import.hint')}</Note>}
        <TextLink disabled={isImporting} onClick={choose}>
          {t(file ? 'calendar.import.replace' : 'misctext.selectFile')}
        </TextLink>
        {isDraggingOverDropZone && <DropFileIndicator allowedFileType={allowedFileType} />}
      </FileArea>
      <Buttons>
        <CorVaneButton onClick={onCancel}>{t('misctext.cancel')}</CorVaneButton>
        <CorVaneButton
          type="primary"
          disabled={!file}
          loading={isImporting}
          onClick={() => file && submit({ calendarId, file })}
        >
          {t('calendar.import.start')}
        </CorVaneButton>
      </Buttons>
    </>
  );
}
