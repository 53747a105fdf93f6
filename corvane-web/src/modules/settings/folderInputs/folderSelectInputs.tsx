/*
 * Provides two form inputs whose value is a folder id, one for the account's folders and one for
 * an imported mailbox. Both give their picker to a shared field, which wraps the id and its name
 * for the generic input and closes the popup after a choice. They differ in where the name comes
 * from, and only the account's input deals with folders that are created and chosen later.
 */
import { useReactiveValue } from 'corvane-component';
import { MailNavType } from 'corvane-interface';
import { VersionMutex } from 'corvane-utils';
import { type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type FolderChoice,
  type FolderCreation,
  GenericFolderSelectInput,
  type GenericFolderSelectInputProps,
  MailFolderSelect,
  PSTFolderSelect,
  type PSTFolderSelectProps,
  useNavTitle,
} from '#web/modules/mail/index.ts';
import { ControlLabelContext } from '../frame/rows.tsx';

export interface FolderSelectInputProps
  extends Pick<
    GenericFolderSelectInputProps,
    'dropdownStyle' | 'aria-label' | 'placeholder' | 'disabled'
  > {
  /** A folder id. Nothing or an empty string means no folder, as does the all-folders entry. */
  value?: string;
  onChange?: (folderId: string | undefined) => void;
}

const fillPopup = { width: '100%' };

function FolderField({
  value,
  folderName,
  onChange,
  renderPicker,
  ...field
}: FolderSelectInputProps & {
  folderName: string | undefined;
  renderPicker: (onSelect: (choice: FolderChoice) => void) => ReactNode;
}) {
  // The label of the settings row names the field only if the caller gives no aria-label. Browsers
  // prefer aria-labelledby, so passing both would silence the caller's label.
  const rowLabel = useContext(ControlLabelContext)['aria-labelledby'];
  return (
    <GenericFolderSelectInput
      {...field}
      aria-labelledby={field['aria-label'] ? undefined : rowLabel}
      value={value ? { folderId: value, folderName } : undefined}
      renderOverlay={(close) =>
        renderPicker((choice) => {
          // Only a string is a folder id; any other choice is reported as undefined. The owner
          // hears of the choice before the popup closes.
          onChange?.(typeof choice === 'string' ? choice : undefined);
          close();
        })
      }
    />
  );
}

/**
 * With a `placeholder`, a folder must be chosen: there is no all-folders entry. `onCreate` is for a form
 * that can be saved before a new folder exists, which is chosen then.
 */
export function MailFolderSelectInput({
  onCreate,
  ...props
}: FolderSelectInputProps & { onCreate?: (creation: FolderCreation) => void }) {
  const { t } = useTranslation();
  // One instance lasts as long as the component. Each update starts a new version and so expires
  // the one that an earlier creation holds.
  const [choices] = useState(() => new VersionMutex());
  const chooseLater = useStableCallback((folderId: string) => props.onChange?.(folderId));
  // Unmounting counts as an update, so a folder that comes into being afterwards is no longer
  // reported.
  useEffect(() => () => void choices.update(), [choices]);
  const defaultTitle = t('misctext.unknown');
  const { navTitle } = useNavTitle({
    navType: MailNavType.Folder,
    navId: props.value,
    defaultTitle,
  });
  return (
    <FolderField
      {...props}
      folderName={navTitle}
      renderPicker={(onSelect) => (
        <MailFolderSelect
          enableSelectAllOption={!props.placeholder}
          enableSystemFolder
          enablePopFolder
          selectedFolderId={props.value}
          style={fillPopup}
          onSelect={(choice) => {
            // A direct pick expires a creation that is still running: if Spam is picked while
            // Berths is being created, Berths isn't chosen when it arrives.
            choices.update();
            onSelect(choice);
          }}
          onCreate={(creation) => {
            // Creating a folder counts as a choice as well, so of two creations in a row only the
            // later can be chosen. The version has to be taken now, not when the folder exists.
            const choice = choices.update();
            onCreate?.(creation);
            // Called with the id once the folder exists. It reports the id only if no pick,
            // creation or unmount came in between.
            return (folderId) => choice.isExpired() || chooseLater(folderId);
          }}
        />
      )}
    />
  );
}

export function PSTFolderSelectInput({
  pstMailSDK,
  ...props
}: FolderSelectInputProps & Pick<PSTFolderSelectProps, 'pstMailSDK'>) {
  // Memoized so that rendering again keeps watching the same model instead of asking the SDK for
  // it each time.
  const navigation = useMemo(() => pstMailSDK.getNavigationRM(), [pstMailSDK]);
  // Until the folders have loaded, the lookup below finds nothing and the name is undefined; the
  // change of the model then renders the input with its name.
  const { folders } = useReactiveValue(navigation).value;
  return (
    <FolderField
      {...props}
      folderName={folders.find(({ id }) => id === props.value)?.name}
      renderPicker={(onSelect) => (
        <PSTFolderSelect pstMailSDK={pstMailSDK} style={fillPopup} onSelect={onSelect} />
      )}
    />
  );
}
