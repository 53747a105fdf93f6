import { VersionMutex } from 'corvane-utils';

/** Tracks whether a compose holds edits that no finished save has covered. */
export function getUnsavedChangesHelper() {
  const mutex = new VersionMutex();
  let isChanged = false;
  return {
    hasUnsavedChanges: () => isChanged,
    markChanged() {
      mutex.update();
      isChanged = true;
    },
    /** Call `finishSave` once the save has succeeded. An edit made in between stays unsaved. */
    beforeSave() {
      const ticket = mutex.update();
      return {
        finishSave() {
          if (!ticket.isExpired()) isChanged = false;
        },
      };
    },
  };
}

export type UnsavedChangesHelper = ReturnType<typeof getUnsavedChangesHelper>;
