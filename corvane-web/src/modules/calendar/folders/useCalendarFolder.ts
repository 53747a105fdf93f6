/*
 * Gives components the calendars held by the SDK's folder model, together with the operations that
 * change them. The stored list is mapped to display names on its way out, while changes go
 * straight to the model.
 */
import { useReactiveValue } from 'corvane-component';
import type { CalendarFolder } from 'corvane-core-sdk';
import { DefaultCalendarFolderId } from 'corvane-interface';
import type { TFunction } from 'i18next';
import { useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** The default calendar is named in the user's language, whatever the server calls it. */
export function normalizeCalendarFolder(folder: CalendarFolder, t: TFunction): CalendarFolder {
  // A copy, so that the model's own object keeps its stored name.
  return folder.id === DefaultCalendarFolderId
    ? { ...folder, name: t('calendar.navigation.me') }
    : folder;
}

/** The account's own calendars and those that are shared with it. */
export function useCalendarFolder() {
  const { t } = useTranslation();
  const model = useCoreSDK().calendarSDK.getCalendarFolderRM();
  const { folders: stored, isLoading, error } = useReactiveValue(model).value;
  // Stays undefined until the model has a list, which lets callers tell loading from having no
  // calendars. The array keeps its identity until the list or `t` changes.
  const folders = useMemo(
    () => stored?.map((folder) => normalizeCalendarFolder(folder, t)),
    [stored, t],
  );
  // Callers take these out of the returned object and call them on their own, so each must be
  // bound to the model.
  const operations = useMemo(
    () => ({
      updateCalendarFolder: model.updateCalendarFolder.bind(model),
      createCalendarFolder: model.createCalendarFolder.bind(model),
      removeCalendarFolder: model.removeCalendarFolder.bind(model),
      // Takes no arguments, so it can be a click handler without handing the event to the model.
      reload: () => model.reload(),
    }),
    [model],
  );
  return { ...operations, value: { folders, isLoading, error } };
}
