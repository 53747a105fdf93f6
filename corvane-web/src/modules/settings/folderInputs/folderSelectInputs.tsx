import { useReactiveValue } from 'corvane-component';
import { MailNavType } from 'corvane-interface';
import { type ReactNode, useContext, useMemo } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type FolderChoice,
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
  const rowLabel = useContext(ControlLabelContext)['aria-labelledby'];
  return (
    <GenericFolderSelectInput
      {...field}
      aria-labelledby={field['aria-label'] ? undefined : rowLabel}
      value={value ? { folderId: value, folderName } : undefined}
      renderOverlay={(close) =>
        renderPicker((choice) => {
          onChange?.(typeof choice === 'string' ? choice : undefined);
          close();
        })
      }
    />
  );
}

/** With a `placeholder`, a folder must be chosen: there is no all-folders entry. */
export function MailFolderSelectInput(props: FolderSelectInputProps) {
  const { t } = useTranslation();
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
          onSelect={onSelect}
        />
      )}
    />
  );
}

export function PSTFolderSelectInput({
  pstMailSDK,
  ...props
}: FolderSelectInputProps & Pick<PSTFolderSelectProps, 'pstMailSDK'>) {
  const navigation = useMemo(() => pstMailSDK.getNavigationRM(), [pstMailSDK]);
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
