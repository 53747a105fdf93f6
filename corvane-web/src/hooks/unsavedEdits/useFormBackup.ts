import { useObservable } from 'corvane-component';
import type { CreationForm } from 'corvane-core-sdk';
import { jsonParse } from 'corvane-spec';
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useBeforeQuit, useCoreSDK } from '../host/index.ts';
import { useStableCallback } from '../useStableCallback.ts';
import { useContentBackup } from './useContentBackup.ts';
import type { UnsavedEdits } from './useUnsavedEdits.ts';

function parse<Value>(json: string | undefined): Value | undefined {
  const parsed = jsonParse(json ?? '');
  return parsed.isOk() ? (parsed.value as Value) : undefined;
}

/** Reads and removes what forms that ended without warning have left on this computer. */
export function useFormBackups() {
  const { deps } = useCoreSDK();
  return useMemo(
    () => ({
      async read<Content>(id: string): Promise<Content | undefined> {
        const backup = await (await deps.getFormBackupStorage()).get(id);
        return backup.isOk() ? parse(backup.value.form) : undefined;
      },
      /**
       * Resolves to the ids that begin with `prefix`, the latest backup first. Only `read` has the content
       * of encrypted ones.
       */
      async list(prefix: string): Promise<string[]> {
        const listed = await (await deps.getFormBackupStorage()).list();
        if (listed.isErr()) console.error('Failed to list the backups of forms.', listed.value);
        return (listed.isOk() ? listed.value : [])
          .filter(({ id }) => id.startsWith(prefix))
          .toSorted((a, b) => b.savedTime - a.savedTime)
          .map(({ id }) => id);
      },
      async remove(id: string): Promise<void> {
        const removed = await (await deps.getFormBackupStorage()).delete(id);
        if (removed.isErr()) console.error('Failed to remove the backup of a form.', removed.value);
      },
    }),
    [deps],
  );
}

/**
 * Keeps a form on this computer while it has edits that are neither saved nor discarded. Call it
 * before `useTrackUnsavedEdits`, which forgets the edits of a form that goes. Pass what it returns to the
 * operation that creates something from the form: after a sudden end, the restored form then changes what
 * its last save has created, instead of creating another.
 */
export function useFormBackup<Content = unknown>({
  id,
  edits: { exist, onEdit },
  readContent,
  values,
  restore,
}: {
  /** Names the form, such as "contact:new". Without it, nothing is kept. */
  id: string | undefined;
  edits: Pick<UnsavedEdits, 'exist' | 'onEdit'>;
  /** Returns what JSON can hold, or undefined while the form isn't there. */
  readContent: () => Content | undefined;
  /** What React holds of the form, and changes with each edit. Other forms call `edits.mark()`. */
  values?: unknown;
  /**
   * Receives once what an earlier form with this id has left, having ended without warning. The user
   * may have begun to edit by then. Returning false leaves the backup to the next form.
   */
  restore?: (content: Content) => unknown;
}): CreationForm {
  const { deps } = useCoreSDK();
  const { remove } = useFormBackups();
  const hasEdits = useObservable(exist);
  const backUpSent = useStableCallback((): Promise<boolean> => backUp());
  const [creation] = useState<CreationForm>(() => ({ backUp: backUpSent }));
  const { backUp, noteEdit, forget } = useContentBackup({
    read() {
      const content = id && exist.getValue() ? readContent() : undefined;
      if (!id || content === undefined) return undefined;
      const sent = creation.sent?.length ? JSON.stringify(creation.sent) : undefined;
      return [id, JSON.stringify(content), sent] as const;
    },
    async write([backupId, form, sent]) {
      const storage = await deps.getFormBackupStorage();
      const item = { id: backupId, form, sent, savedTime: Date.now(), localFiles: [] };
      const written = await storage.set(item);
      if (written.isErr()) console.error('Failed to back up a form.', written.value);
      return written.isOk();
    },
  });
  useBeforeQuit(id ? backUp : undefined);
  useEffect(() => onEdit(noteEdit), [onEdit, noteEdit]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each edit is to be backed up.
  useEffect(() => {
    if (exist.getValue()) noteEdit();
  }, [values, exist, noteEdit]);

  /** A later look, as after a save, would find the edits of this form. */
  const hasLooked = useRef(false);
  /** `bringBack` awaits the backup, and would then call the `restore` of an earlier render. */
  const restoreLatest = useStableCallback((content: Content) => restore?.(content));
  const bringBack = useEffectEvent(async (isCurrent: () => boolean) => {
    if (!id || hasLooked.current) return;
    const backup = await (await deps.getFormBackupStorage()).get(id);
    if (!isCurrent()) return;
    hasLooked.current = true;
    if (backup.isErr()) return;
    creation.sent = [...(parse<unknown[]>(backup.value.sent) ?? []), ...(creation.sent ?? [])];
    const kept = parse<Content>(backup.value.form);
    if (!restore || kept === undefined) return;
    // A form can end while it is saved as it had been filled in, and would now count as edited.
    const isEmpty = JSON.stringify(kept) === '{}';
    if (!isEmpty && flushSync(() => restoreLatest(kept)) === false) return;
    // What has been saved since is no edit, and so wouldn't be removed with the others.
    if (!exist.getValue()) await remove(id);
  });
  useEffect(() => {
    if (!id) return;
    let isMounted = true;
    void bringBack(() => isMounted);
    return () => {
      isMounted = false;
    };
  }, [id]);

  useEffect(() => {
    if (!id || !hasEdits) return;
    return () => {
      // A form that goes with its edits, as after an error, leaves them to the next one.
      if (exist.getValue()) return;
      forget();
      void remove(id);
    };
  }, [id, hasEdits, exist, remove, forget]);
  return creation;
}
