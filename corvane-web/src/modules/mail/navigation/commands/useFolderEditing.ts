/*
 * Holds at most one rename session and moves it from `start` through `change` to `submit` or
 * `cancel`. The commands read the session from the observable when they are called, so the
 * memoized object they sit in never works on an old value. `submit` is the one step that waits,
 * and it checks afterwards that its session is still the current one.
 */
import { observable } from 'corvane-utils';
import { useMemo, useState } from 'react';
import { useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { getFolderNameErrorKey } from './folderNameError.ts';

export interface FolderEditingSession {
  /** Tells this session from a later one on the same row. */
  token: symbol;
  folderId: string;
  /** The row that shows the editor. */
  occurrenceId: string;
  originName: string;
  value: string;
  isSubmitting: boolean;
}

/** The sidebar's one inline rename. It is an observable, so that typing renders only the editor. */
export function useFolderEditing() {
  const navigation = useCoreSDK().mailSDK.getNavigationRM();
  const showError = useShowError();
  const [editingFolder] = useState(() => observable<FolderEditingSession | undefined>(undefined));

  return useMemo(() => {
    function update(changes: Partial<FolderEditingSession>) {
      const session = editingFolder.getValue();
      // With no session open a change is dropped, so a late call can't bring a closed editor back.
      if (session) editingFolder.setValue({ ...session, ...changes });
    }
    const cancel = () => editingFolder.setValue(undefined);

    return {
      editingFolder,
      cancel,
      start(row: Pick<FolderEditingSession, 'folderId' | 'occurrenceId' | 'originName'>) {
        const token = Symbol('rename');
        editingFolder.setValue({ ...row, token, value: row.originName, isSubmitting: false });
      },
      change: (value: string) => update({ value }),
      async submit() {
        const session = editingFolder.getValue();
        if (!session || session.isSubmitting) return;
        const { folderId, value, originName, token } = session;
        // Typing "Work " over "Work" trims to the same name, so the editor closes without a
        // request.
        if (value.trim() === originName) return cancel();
        // Set before the request, so that a second submit, say Enter followed by a blur, returns
        // at the check above.
        update({ isSubmitting: true });
        const result = await navigation.renameFolder({ folderId, name: value });
        if (result.isErr()) {
          showError(result.value, getFolderNameErrorKey(result.value) ?? 'mail.rename.folder.err');
        }
        // The user may have cancelled or begun another rename during the wait. Without this check
        // the late answer would close or unlock that newer editor. The error has been shown by
        // then either way.
        if (editingFolder.getValue()?.token !== token) return;
        if (result.isOk()) cancel();
        else update({ isSubmitting: false });
      },
    };
  }, [editingFolder, navigation, showError]);
}

export type FolderEditing = ReturnType<typeof useFolderEditing>;
