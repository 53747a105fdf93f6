import { AddIcon, CorVaneInputMenuPanel, useInputMenu, useRunningFn } from 'corvane-component';
import { checkNameLength, RootLevelParentFolderId } from 'corvane-core-sdk';
import { type EitherResult, ok } from 'corvane-err-utils';
import { MailNavType } from 'corvane-interface';
import { VersionMutex } from 'corvane-utils';
import { type CSSProperties, useMemo, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { RowsOnDemand } from '#web/components/RowsOnDemand.tsx';
import { useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getNavItemDisplayNumber, hasNavItemNewMailDot } from '../../navigation/navCounts.ts';
import { getNavTitle } from '../navTitle.ts';
import {
  handlePickerKey,
  PickerButton,
  PickerHint,
  PickerLabel,
  PickerSearch,
  pickerWidth,
  useFocusWhenShown,
} from '../pickerParts.ts';
import { useNavigation } from '../useNavigation.ts';
import { FolderIcon } from './FolderIcon.tsx';
import {
  AllFoldersRow,
  FolderMenu,
  FolderOptionTree,
  type FolderRowDetails,
} from './FolderOptionTree.tsx';
import { FolderSearchResultRow } from './FolderSearchResultRow.tsx';
import { type FolderChoice, SelectAllFoldersOptionId } from './folderChoice.ts';
import {
  buildFolderOptions,
  type FolderOptionRules,
  searchFolderOptions,
} from './folderOptions.ts';

const Panel = styled.div`
  display: flex;
  flex-direction: column;
  box-sizing: border-box;
  width: ${pickerWidth}px;
  max-height: min(380px, 70vh);
  padding: 4px;
`;

export type FolderCreation = Promise<EitherResult<unknown>>;

export interface MailFolderSelectProps extends FolderOptionRules {
  onSelect: (choice: FolderChoice) => void;
  enableSelectAllOption?: boolean;
  disableCreateFolder?: boolean;
  /** Returns how to choose the new folder if the picker has closed before it existed. */
  onCreate?: (creation: FolderCreation) => (folderId: string) => void;
  /** Shown as selected, with its ancestors expanded. */
  selectedFolderId?: string;
  showFolderIcon?: boolean;
  showUnreadMailCount?: boolean;
  showNewMailRedDot?: boolean;
  style?: CSSProperties;
}

/** Picks one of the account's folders. Inside an input menu, a choice closes that menu. */
export function MailFolderSelect(props: MailFolderSelectProps) {
  const { enableSystemFolder, enablePopFolder, hiddenFolderIds, disabledFolderIds } = props;
  const { t } = useTranslation();
  const { navigationData } = useNavigation();
  const menu = useInputMenu();
  const [typed, setTyped] = useState('');
  const panel = useRef<HTMLDivElement>(null);
  const searchField = useRef<HTMLInputElement>(null);
  useFocusWhenShown(searchField, menu !== undefined);
  const [choices] = useState(() => new VersionMutex());
  /** Like `choices`, but typing and closing the picker call no command off. */
  const [commands] = useState(() => new VersionMutex());

  const options = useMemo(
    () =>
      buildFolderOptions(
        navigationData.folders,
        (navId) => getNavTitle({ navType: MailNavType.Folder, navId }, navigationData, t),
        { enableSystemFolder, enablePopFolder, hiddenFolderIds, disabledFolderIds },
      ),
    [navigationData, t, enableSystemFolder, enablePopFolder, hiddenFolderIds, disabledFolderIds],
  );
  const keyword = typed.trim();
  const results = searchFolderOptions(options, keyword);
  const canCreate =
    !props.disableCreateFolder &&
    checkNameLength(keyword).isOk() &&
    !options.some(({ name }) => name.toLowerCase() === keyword.toLowerCase());

  function type(text: string) {
    choices.update();
    setTyped(text);
  }

  function select(choice: FolderChoice) {
    commands.update();
    type('');
    props.onSelect(choice);
    menu?.close();
  }

  /** Returns how to select the folder once it exists, unless the user has made another choice. */
  function startCreating(creation: FolderCreation) {
    const choice = choices.update();
    const command = commands.update();
    const chooseLater = props.onCreate?.(creation);
    return (id: string) => {
      if (!choice.isExpired() && panel.current?.checkVisibility()) select(id);
      else if (!command.isExpired()) chooseLater?.(id);
    };
  }

  function getDetails(id: string): FolderRowDetails {
    const folder = navigationData.foldersIdMap[id];
    const count = folder && props.showUnreadMailCount ? getNavItemDisplayNumber(folder) : undefined;
    return {
      icon: props.showFolderIcon && <FolderIcon folderId={id} />,
      tipsNum: count?.number,
      isTipsNumBold: count?.type === 'unread',
      showRedDot: props.showNewMailRedDot && hasNavItemNewMailDot(folder),
    };
  }

  const matches = (
    <RowsOnDemand
      rows={[
        ...results.map((result) => (
          <FolderSearchResultRow
            key={result.id}
            result={result}
            keyword={keyword}
            onSelect={select}
          />
        )),
        ...(canCreate
          ? [<CreateFolderRow key="create" name={keyword} startCreating={startCreating} />]
          : []),
      ]}
    />
  );
  const tree = (
    <>
      {props.enableSelectAllOption && (
        <AllFoldersRow onClick={() => select(SelectAllFoldersOptionId)} />
      )}
      <FolderOptionTree
        options={options}
        selectedFolderId={props.selectedFolderId}
        getDetails={getDetails}
        onSelect={select}
      />
    </>
  );
  const isEmpty = keyword
    ? results.length === 0 && !canCreate
    : options.length === 0 && !props.enableSelectAllOption;

  return (
    <CorVaneInputMenuPanel style={{ minHeight: 0, height: props.style?.height }}>
      <Panel ref={panel} style={props.style} onKeyDown={handlePickerKey}>
        <PickerSearch
          ref={searchField}
          value={typed}
          aria-label={t('mail.folder.search')}
          placeholder={t(
            props.disableCreateFolder ? 'mail.folder.search' : 'mail.folder.searchOrAdd',
          )}
          // It gets the focus whenever the picker opens.
          onFocus={() => choices.update()}
          onChange={({ target }) => type(target.value)}
        />
        {isEmpty ? (
          <PickerHint role="status">{t('mail.folder.select.empty')}</PickerHint>
        ) : (
          <FolderMenu aria-label={t('mail.folder.select')}>{keyword ? matches : tree}</FolderMenu>
        )}
      </Panel>
    </CorVaneInputMenuPanel>
  );
}

function CreateFolderRow({
  name,
  startCreating,
}: {
  name: string;
  startCreating: (creation: FolderCreation) => (id: string) => void;
}) {
  const { t } = useTranslation();
  const navigation = useCoreSDK().mailSDK.getNavigationRM();
  const showError = useShowError();
  const find = () =>
    navigation.value.folders.find(
      (folder) => folder.name === name && folder.parentId === RootLevelParentFolderId,
    );
  async function createFolder(): FolderCreation {
    const result = await navigation.createFolder({
      name,
      parentFolderId: RootLevelParentFolderId,
    });
    // Another mail may just have been moved to a new folder of this name.
    if (result.isErr() && !find()) await navigation.reloadFolderAndTag();
    if (find()) return ok();
    if (result.isErr()) showError(result.value, 'mail.folder.select.create.failed');
    return result;
  }
  const [isCreating, create] = useRunningFn(async () => {
    const creation = createFolder();
    const onCreated = startCreating(creation);
    await creation;
    const created = find();
    if (created) onCreated(created.id);
  });
  return (
    <PickerButton role="menuitem" aria-busy={isCreating} onClick={() => isCreating || create()}>
      <AddIcon size={18} />
      <PickerLabel>{t('mail.folder.select.create', { name })}</PickerLabel>
    </PickerButton>
  );
}
