import { useRunningFn } from 'corvane-component';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { useState } from 'react';
import type { PstFileChoice } from '#common/bridge/pstMailbox.ts';
import { CorVaneButton } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsField,
  SettingsFormDialog,
  SettingsInline,
  SettingsInput,
} from '../frame/index.ts';

interface Payload {
  file?: PstFileChoice;
  /** Absent while the name follows the file's. */
  name?: string;
}

type SelectFile = () => Promise<PstFileChoice | undefined>;

/** The dialog in which the user chooses a PST file and names its mailbox. */
export function usePSTFileSelectorModal({
  selectFile,
  onConfirm,
}: {
  selectFile: SelectFile;
  onConfirm: (payload: Payload & { file: PstFileChoice }) => unknown;
}) {
  const { t } = useTranslation();
  const [payload, setPayload] = useState<Payload>();
  const close = () => setPayload(undefined);
  return {
    showPSTFileSelector: (options?: { defaultName?: string }) =>
      setPayload({ name: options?.defaultName }),
    contextHolder: payload && (
      <SettingsFormDialog
        title={t('misctext.selectFile')}
        okText={t('pst.selector.import')}
        onCancel={close}
        onSubmit={() => {
          if (payload.file) onConfirm({ ...payload, file: payload.file });
          close();
        }}
      >
        <StyledPSTFileSelector
          {...payload}
          selectFile={selectFile}
          onChange={(change) => setPayload((current) => current && { ...current, ...change })}
        />
      </SettingsFormDialog>
    ),
  };
}

function StyledPSTFileSelector({
  file,
  name,
  selectFile,
  onChange,
}: Payload & { selectFile: SelectFile; onChange: (change: Payload) => void }) {
  const { t } = useTranslation();
  const [isSelecting, select] = useRunningFn(async () => {
    const selected = await selectFile();
    if (selected) onChange({ file: selected });
  });
  return (
    <>
      <SettingsField
        label={t('pst.selector.file')}
        description={file ? convertFileSizeToDisplayString(file.size) : t('pst.selector.hint')}
      >
        <SettingsInline>
          <SettingsInput
            readOnly
            style={{ flex: 1, minWidth: 0 }}
            title={file?.path}
            value={file?.name ?? ''}
            placeholder={t('pst.selector.none')}
          />
          <CorVaneButton autoFocus loading={isSelecting} onClick={() => void select()}>
            {t('pst.selector.browse')}
          </CorVaneButton>
        </SettingsInline>
      </SettingsField>
      <SettingsField label={t('pst.settings.name')}>
        <SettingsInput
          value={name ?? file?.name.replace(/\.pst$/i, '') ?? ''}
          onChange={({ target }) => onChange({ name: target.value })}
        />
      </SettingsField>
    </>
  );
}
