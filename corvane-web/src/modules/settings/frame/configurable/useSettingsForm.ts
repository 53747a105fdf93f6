import { useRunningFn } from 'corvane-component';
import { use, useId, useState } from 'react';
import {
  UnsavedEditsContext,
  useFormBackup,
  useShowError,
  useTrackUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { hasJustRefused } from '#web/utils/index.ts';
import type { SettingsSaveBarProps } from '../SettingsSaveBar.tsx';
import type { SaveResult } from './saveResult.ts';

export interface SettingsFormOptions<Data> {
  /** Absent while it is loading or has failed to load; nothing can be saved then. */
  data: Data | undefined;
  /** Receives the members that differ from `data`, and the whole edited record. */
  onSave: (changes: Partial<Data>, edited: Data) => Promise<SaveResult<Data>>;
  /** Returns false, having told the user why, to stop the save. */
  validate?: (edited: Data) => boolean | Promise<boolean>;
  afterSubmit?: (saved: { changes: Partial<Data>; originalData: Data }) => void;
  /** Names a form whose edits come back after the application has ended without warning. */
  backupId?: string;
}

function keepChanges<Data>(changes: Partial<Data>, shouldKeep: (key: keyof Data) => boolean) {
  const kept: Partial<Data> = {};
  for (const key in changes) if (shouldKeep(key)) kept[key] = changes[key];
  return kept;
}

/** Holds a form's edits until they are saved. An edit that is undone by hand is no change. */
export function useSettingsForm<Data extends object>(options: SettingsFormOptions<Data>) {
  const { data, onSave, validate, afterSubmit, backupId } = options;
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const toastKey = useId();
  const [pending, setPending] = useState<Partial<Data>>({});
  const changes = keepChanges(
    pending,
    (key) => JSON.stringify(pending[key]) !== JSON.stringify(data?.[key]),
  );
  const current = data && { ...data, ...pending };
  const isDirty = data !== undefined && Object.keys(changes).length > 0;

  const [submitting, save] = useRunningFn(async () => {
    if (!data || !current || !isDirty || hasJustRefused()) return;
    if (validate && !(await validate(current))) return;
    const result = await onSave(changes, current);
    if (result.status === 'success') {
      // The others were edited while the save was running.
      setPending((latest) => keepChanges(latest, (key) => latest[key] !== pending[key]));
      const content = result.message || t('setting.successToSaveMsg');
      void message.success({ content, key: toastKey });
      afterSubmit?.({ changes, originalData: data });
    } else if (result.status === 'allFailed') {
      showError(result.error, 'setting.failedToSaveMsg', toastKey);
    } else {
      setPending((latest) =>
        keepChanges(
          latest,
          (key) => latest[key] !== pending[key] || !result.savedKeys?.includes(key),
        ),
      );
      showError(result.error, 'setting.failedToSaveMsg.part', toastKey);
    }
  });

  useFormBackup({
    id: data && backupId,
    edits: use(UnsavedEditsContext),
    readContent: () => pending,
    values: pending,
    restore: (kept) => setPending((latest) => ({ ...kept, ...latest })),
  });
  useTrackUnsavedEdits(isDirty, { isSaving: submitting });

  const saveBar: SettingsSaveBarProps = {
    isDirty,
    submitting,
    onSave: save,
    onReset: () => setPending({}),
  };
  return {
    /** `data` with the edits laid over it. */
    current,
    change: (next: Partial<Data>) => setPending((previous) => ({ ...previous, ...next })),
    submitting,
    saveBar,
  };
}
