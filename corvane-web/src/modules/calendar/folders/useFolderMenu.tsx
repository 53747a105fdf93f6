/*
 * Builds the menu of a calendar from what can be done to it, and leaves out entries that don't
 * apply instead of disabling them. Composing goes to the app, and renaming and sharing go to the
 * caller's callbacks. Removal and the change of colour are carried out here, the first after a
 * confirmation and the second from a palette in a submenu.
 */
import type { MenuProps } from 'antd';
import { CorVaneInputMenuPanel, useInputMenu } from 'corvane-component';
import { type CalendarFolder, canWriteCalendarFolder } from 'corvane-core-sdk';
import { DefaultCalendarFolderId } from 'corvane-interface';
import { styled } from 'styled-components';
import { TagColorSelect } from '#web/components/index.ts';
import { useApp, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useChangeFolderColorAction } from '../actions/folderActions.ts';
import { toFolderColor } from './folderColors.ts';
import { useCalendarFolder } from './useCalendarFolder.ts';

const Panel = styled(CorVaneInputMenuPanel)`
  padding: 8px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
`;

/**
 * Doesn't wait for the change: the menu closes at once, and the outcome is left to the action.
 */
function ColorPanel({ folderId }: { folderId: string }) {
  const menu = useInputMenu();
  const { action } = useChangeFolderColorAction();
  return (
    <Panel>
      <TagColorSelect
        onSelect={({ color }) => {
          // The palette may offer a colour that isn't hexadecimal, which becomes `#979a9b` before
          // it is saved.
          void action({ folderId, color: toFolderColor(color) });
          menu?.close();
        }}
      />
    </Panel>
  );
}

/** Returns a function that builds the menu of a calendar. */
export function useFolderMenu({
  onRename,
  onShare,
}: Record<'onRename' | 'onShare', (folder: CalendarFolder) => void>) {
  const { t } = useTranslation();
  // Can be undefined, in which case no calendar gets the entry for composing.
  const { openComposeEvent } = useApp().calendar;
  const { confirm } = useUserAgent();
  const { removeCalendarFolder } = useCalendarFolder();
  const colorTitle = useChangeFolderColorAction().title;
  const showError = useShowError();

  // Serves shared and own calendars alike: `kind` selects the wording of the dialog and of the
  // error, while the operation called is the same.
  async function remove({ id, name, isShared }: CalendarFolder) {
    const kind = isShared ? 'remove' : 'delete';
    const { isConfirmed } = await confirm({
      title: t(`calendar.folder.${kind}.title`, { name }),
      content: t(`calendar.folder.${kind}.confirm`),
      okText: t(`misctext.${kind}`),
      isDestructive: true,
    });
    if (!isConfirmed) return;
    const result = await removeCalendarFolder(id);
    if (result.isErr()) showError(result.value, `calendar.folder.${kind}.failed`);
  }

  return (folder: CalendarFolder): MenuProps => {
    // The default calendar can be neither renamed nor deleted, but its colour can be changed like
    // that of the others.
    const isDefault = folder.id === DefaultCalendarFolderId;
    // Returns a list of one or none, so that spreading it leaves no gap for an entry that isn't
    // offered. The label is also the key, so the labels within a menu must differ.
    const entry = (isOffered: boolean, label: string, onClick: () => unknown) =>
      isOffered ? [{ key: label, label, onClick }] : [];
    return {
      items: [
        ...entry(
          canWriteCalendarFolder(folder) && openComposeEvent !== undefined,
          t('calendar.compose.event'),
          () => openComposeEvent?.({ folderId: folder.id }),
        ),
        ...entry(!folder.isShared, t('calendar.folder.share'), () => onShare(folder)),
        ...entry(!isDefault, t('misctext.rename'), () => onRename(folder)),
        {
          key: 'color',
          label: colorTitle,
          children: [],
          // Takes the place of the submenu's popup. The empty `children` is still needed, as it
          // makes this entry a submenu in the first place.
          popupRender: () => <ColorPanel folderId={folder.id} />,
        },
        ...entry(!isDefault, t(folder.isShared ? 'misctext.remove' : 'misctext.delete'), () =>
          remove(folder),
        ),
      ],
    };
  };
}
