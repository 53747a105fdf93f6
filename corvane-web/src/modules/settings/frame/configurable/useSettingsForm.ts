import { useRunningFn } from 'corvane-component';
import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  UnsavedEditsContext,
  useFormBackup,
  useFormBackups,
  useShowError,
  useTrackUnsavedEdits,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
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

/** Backs up the edits, and returns those of a form that ended without warning to `restore`. */
function useEditsBackup<Data>({
  backupId,
  isLoaded,
  isDirty,
  pending,
  restore,
}: Pick<SettingsFormOptions<Data>, 'backupId'> & {
  isLoaded: boolean;
  isDirty: boolean;
  pending: Partial<Data>;
  restore: (kept: Partial<Data>) => void;
}) {
  const edits = use(UnsavedEditsContext);
  const backups = useFormBackups();
  useFormBackup({ id: backupId, edits, readContent: () => pending });
  const { mark } = edits;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each edit is to be backed up.
  useEffect(() => {
    if (backupId && isDirty) mark();
  }, [backupId, isDirty, pending, mark]);

  /** A later load, as after a save, would find the edits of this form. */
  const hasLooked = useRef(false);
  const bringBack = useEffectEvent(async (isCurrent: () => boolean) => {
    if (!backupId || hasLooked.current) return;
    const kept = await backups.read<Partial<Data>>(backupId);
    if (!isCurrent()) return;
    hasLooked.current = true;
    if (!kept) return;
    // What has been saved since is no edit, and so wouldn't be removed with the others.
    await backups.remove(backupId);
    restore(kept);
  });
  useEffect(() => {
    if (!isLoaded) return;
    let isMounted = true;
    void bringBack(() => isMounted);
    return () => {
      isMounted = false;
    };
  }, [isLoaded]);
}

/** Holds a form's edits until they are saved. An edit that is undone by hand is no change. */
export function useSettingsForm<Data extends object>(options: SettingsFormOptions<Data>) {
  const { data, onSave, validate, afterSubmit, backupId } = options;
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const showError = useShowError();
  const [pending, setPending] = useState<Partial<Data>>({});
  const changes = keepChanges(
    pending,
    (key) => JSON.stringify(pending[key]) !== JSON.stringify(data?.[key]),
  );
  const current = data && { ...data, ...pending };
  const isDirty = data !== undefined && Object.keys(changes).length > 0;

  const [submitting, save] = useRunningFn(async () => {
    if (!data || !current || !isDirty) return;
    if (validate && !(await validate(current))) return;
    const result = await onSave(changes, current);
    if (result.status === 'success') {
      // The others were edited while the save was running.
      setPending((latest) => keepChanges(latest, (key) => latest[key] !== pending[key]));
      void message.success(result.message || t('setting.successToSaveMsg'));
      afterSubmit?.({ changes, originalData: data });
    } else if (result.status === 'allFailed') {
      showError(result.error, 'setting.failedToSaveMsg');
    } else {
      setPending((latest) =>
        keepChanges(
          latest,
          (key) => latest[key] !== pending[key] || !result.savedKeys?.includes(key),
        ),
      );
      showError(result.error, 'setting.failedToSaveMsg.part');
    }
  });

  useEditsBackup<Data>({
    backupId,
    isLoaded: data !== undefined,
    isDirty,
    pending,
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
