/*
 * Renders the navigation of calendars as two lists, the user's own and the shared ones, around a
 * single in-place editor that serves both renaming and creating. The editor's active id decides
 * where it appears: in the row of the calendar with that id, or in an extra row below the own
 * calendars if it is the id reserved for a new one. The menu of a row starts a rename or opens the
 * share panel, and a submitted name goes to the update or the create operation of
 * `useCalendarFolder`.
 */
import { AddIcon, IconButton, UploadOneLOutlinedIcon } from 'corvane-component';
import type { CreationForm } from 'corvane-core-sdk';
import { type ComponentProps, useRef } from 'react';
import { styled } from 'styled-components';
import {
  ErrorResult,
  ListLoading,
  RetryNotice,
  useExclusiveInPlaceEditor,
} from '#web/components/index.ts';
import {
  useCoreSDK,
  useReloadWhenShown,
  useReportOutcome,
  useShowError,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useImportCalendar } from '../import/useImportCalendar.tsx';
import { useCalendarFolderSharePanel } from '../sharing/useCalendarFolderSharePanel.tsx';
import { CalendarFolderNavList, FolderList, FolderRow } from './CalendarFolderNavList.tsx';
import { pickUnusedColor } from './folderColors.ts';
import { useCalendarFolder } from './useCalendarFolder.ts';
import { useFolderMenu } from './useFolderMenu.tsx';

const maxNameLength = 64;
/** The editor's id while it names a calendar that doesn't exist yet. */
const newFolderId = '';

const Heading = styled.div`
  display: flex;
  align-items: center;
  height: 28px;
  margin-top: 8px;
  padding: 0 4px 0 8px;
  color: ${({ theme }) => theme.colorTextSecondary};

  > h2 {
    flex: 1;
    margin: 0;
    color: inherit;
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 500;
  }
`;

/** The user's own calendars and the shared ones, with everything that can be done to them. */
export function CalendarFolderNavigation() {
  const { t } = useTranslation();
  const { value, reload, updateCalendarFolder, createCalendarFolder } = useCalendarFolder();
  const { folders, error } = value;
  // Calendars can be added and renamed on another device.
  useReloadWhenShown(useCoreSDK().calendarSDK.getCalendarFolderRM());
  const showError = useShowError();
  const report = useReportOutcome();
  const sharing = useCalendarFolderSharePanel();
  const importing = useImportCalendar();
  // Passed to each attempt at the same creation, so a second try after a failure hands over the
  // same object as the first. As a ref, it can be replaced without another render.
  const creation = useRef<CreationForm>({});
  const { activeId, startEdit, editorNode } = useExclusiveInPlaceEditor({
    maxLength: maxNameLength,
    async onSubmit({ id, value: name }) {
      // This closure is made before the check for a missing list below, so `folders` can be
      // undefined here. No colour then counts as used.
      const result = await (id === newFolderId
        ? createCalendarFolder(
            { name, color: pickUnusedColor(folders ?? []), selected: true },
            creation.current,
          )
        : updateCalendarFolder({ id, name }));
      // A failure with a blank name is put down to the name: one that holds only spaces gets the
      // key for an empty name, not the one for a failed save.
      if (result.isErr()) {
        showError(result.value, name.trim() ? 'misctext.save.failed' : 'misctext.name.empty.err');
      }
      // The editor gets the failures as well as the successes.
      return result;
    },
  });
  const getMenu = useFolderMenu({
    // The default calendar doesn't get here, since its menu has no rename entry. Its name is a
    // translation, which would otherwise become the text to save.
    onRename: ({ id, name }) => startEdit({ id, defaultValue: name }),
    onShare: ({ id }) => sharing.showSharePanel({ folderId: id }),
  });

  // Only a missing list replaces the whole navigation. If a reload fails while a list is there,
  // the list stays usable and a retry notice appears above it.
  if (!folders) {
    if (!error) return <ListLoading rows={4} rowHeight={32} />;
    return (
      <ErrorResult
        noImage
        style={{ height: 'auto', padding: '16px 0' }}
        errorCode={error.code}
        errorMessage={t('calendar.folder.load.failed')}
        reload={reload}
      />
    );
  }

  // Both lists take the same props, so the editor shows up in whichever of them holds the edited
  // calendar.
  const listProps: Omit<ComponentProps<typeof CalendarFolderNavList>, 'folders'> = {
    editedFolderId: activeId,
    editorNode,
    getMenu,
    onSelect: async (choice) =>
      report(await updateCalendarFolder(choice), { failureKey: 'misctext.save.failed' }),
  };
  const shared = folders.filter(({ isShared }) => isShared);
  return (
    <nav aria-label={t('calendar.navigation.label')}>
      {error && <RetryNotice onRetry={reload} inset={8} />}
      <Heading>
        <h2>{t('calendar.navigation.own')}</h2>
        <IconButton
          size={24}
          title={t('calendar.import.external.calendar.title')}
          icon={<UploadOneLOutlinedIcon size={14} />}
          onClick={importing.showImportCalendar}
        />
        <IconButton
          size={24}
          title={t('calendar.folder.create')}
          icon={<AddIcon size={14} />}
          onClick={() => {
            // Each click begins a new creation, which must not share the object of the one before.
            creation.current = {};
            startEdit({ id: newFolderId, defaultValue: '' });
          }}
        />
      </Heading>
      <CalendarFolderNavList {...listProps} folders={folders.filter(({ isShared }) => !isShared)} />
      {activeId === newFolderId && (
        <FolderList>
          <FolderRow>{editorNode}</FolderRow>
        </FolderList>
      )}
      {shared.length > 0 && (
        <>
          <Heading>
            <h2>{t('calendar.navigation.share')}</h2>
          </Heading>
          <CalendarFolderNavList {...listProps} folders={shared} />
        </>
      )}
      {sharing.contextHolder}
      {importing.contextHolder}
    </nav>
  );
}
