/*
 * Shows a dialog in which the user walks through a drive and picks either files or one folder. The
 * drive and the path of opened folders decide what is listed: the last step of the path is the
 * current folder, and an empty path means the drive's root. Ticked files are kept apart from the
 * path, so a choice can span several folders. The caller gets nothing until OK, which hands over
 * the ticked files or the folder being shown.
 */
import {
  type NetDriveFile,
  type NetDriveType,
  RootDirectoryIdInRequestParams,
} from 'corvane-core-sdk';
import { Fragment, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneButton, CorVaneModal, SpinLoading } from '#web/components/index.ts';
import { useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getDriveGroupNameByGroupOwner, useGroupList } from '../groupDrives.ts';
import { FileListViewer, type FolderStep } from './FileListViewer.tsx';
import { type DriveReference, NetDriveSwitcherWithGroup } from './NetDriveSwitcher.tsx';
import { Muted, PlainButton } from './pickerStyles.ts';
import { useNetDriveFileList } from './useNetDriveFileList.ts';

const Line = styled.div`
  display: flex;
  align-items: center;
  min-width: 0;
  height: 36px;

  &[role='menu'] {
    flex: 1 1 40%;
  }
`;

const Files = styled.div`
  display: grid;
  grid-template-rows: minmax(0, 1fr) auto;
  height: 320px;
  padding-top: 4px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

const Notice = styled(Muted)`
  place-self: center;
`;

/**
 * The modal fills one of the two, by selectType. At a drive's root, the folder carries the root id
 * and the drive's name.
 */
export interface DrivePickerResult {
  files?: NetDriveFile[];
  folder?: { id: string; name: string; owner: string; driveType: NetDriveType };
}

export interface NetDriveFileSelectModalProps {
  title: string;
  defaultDrive: DriveReference;
  selectType: 'File' | 'Folder';
  disableGroupDrive?: boolean;
  onOk: (result: DrivePickerResult) => void;
  onCancel: () => void;
}

function BreadCrumb(props: {
  subFolderList: FolderStep[];
  /**
   * Must get the very object from subFolderList, because the modal finds it by identity. In the
   * path A, B, C a click on B has index 1 and leaves A, B; a copy of B would have index -1 and
   * lead to the root.
   */
  onFolderClick: (step: FolderStep) => void;
}) {
  const { t } = useTranslation();
  // This is the folder being shown. aria-disabled only announces that and does not stop clicks, so
  // the click handler compares with it as well.
  const last = props.subFolderList.at(-1);
  if (!last) return null;
  return (
    <Line role="menu" aria-label={t('drive.path')}>
      {props.subFolderList.map((step) => (
        <Fragment key={step.id}>
          <Muted aria-hidden style={{ marginLeft: 8 }}>
            {'> '}
          </Muted>
          <PlainButton
            type="button"
            role="menuitem"
            aria-disabled={step === last}
            onClick={() => step !== last && props.onFolderClick(step)}
          >
            {step.name}
          </PlainButton>
        </Fragment>
      ))}
    </Line>
  );
}

export function NetDriveFileSelectModal(props: NetDriveFileSelectModalProps) {
  const { title, defaultDrive, selectType, disableGroupDrive, onOk, onCancel } = props;
  const { t } = useTranslation();
  const userEmail = useUserSetting('email');
  const groups = useGroupList().groupListReactiveValue;
  // The switcher draws nothing while the groups load or after they failed, so in those cases the
  // plain button with the drive's name takes its place.
  const canSwitchDrive = !disableGroupDrive && !groups.isLoading && !groups.error;
  // defaultDrive is only the starting value; a later change of the prop does not move a mounted
  // dialog.
  const [drive, setDrive] = useState(defaultDrive);
  const [path, setPath] = useState<FolderStep[]>([]);
  const [files, setFiles] = useState<NetDriveFile[]>([]);
  // Takes the focus when a folder opens, so that it is not lost with the clicked row. The box has
  // tabIndex -1, which allows this without making it a tab stop.
  const listBox = useRef<HTMLDivElement>(null);
  const folderId = path.at(-1)?.id ?? RootDirectoryIdInRequestParams;
  const location = { owner: drive.owner, driveType: drive.type };
  const { fileList, isLoading, error, loadMore } = useNetDriveFileList({ ...location, folderId });
  // Has to stay below the hooks, which must run in the same order on every render, also while
  // there is no email.
  if (!userEmail) return <SpinLoading />;

  function switchDrive(next: DriveReference) {
    // Ticks belong to one owner, so another owner clears them. The switcher also sends the current
    // drive when its name is clicked; that leads back to the root and keeps the ticks.
    if (next.owner !== drive.owner) setFiles([]);
    setDrive(next);
    setPath([]);
  }

  // Also names the chosen folder when the path is empty. An owner that has no known group name is
  // shown as it is.
  const driveName =
    drive.owner === userEmail
      ? t('drive.personal.files')
      : (getDriveGroupNameByGroupOwner(drive.owner, groups.groupList) ?? drive.owner);

  // Works on whole file objects, since a ticked file may no longer be in fileList after a change
  // of folder. With A and B ticked, toggling A leaves one other, fewer than two, so A is removed.
  // Toggling C leaves both, so C is added from the current list; an id that is not listed adds
  // nothing.
  function toggle(id: string) {
    const others = files.filter(({ fileId }) => fileId !== id);
    const wasTicked = others.length < files.length;
    setFiles(wasTicked ? others : [...files, ...fileList.filter(({ fileId }) => fileId === id)]);
  }

  return (
    <CorVaneModal
      open
      size={600}
      titleOption={{ title, closable: true }}
      footerLeading={files.length > 0 && t('drive.select.count', { selected: files.length })}
      okButtonProps={{ disabled: selectType === 'File' && files.length === 0 }}
      onOk={() =>
        onOk(
          selectType === 'File'
            ? { files }
            : { folder: { ...location, id: folderId, name: path.at(-1)?.name ?? driveName } },
        )
      }
      onCancel={onCancel}
    >
      <Line>
        {canSwitchDrive ? (
          <NetDriveSwitcherWithGroup
            currentNetDrive={drive}
            userEmail={userEmail}
            onSwitchNetDrive={switchDrive}
          />
        ) : (
          <PlainButton type="button" onClick={() => setPath([])}>
            {driveName}
          </PlainButton>
        )}
        <BreadCrumb
          subFolderList={path}
          onFolderClick={(step) => setPath(path.slice(0, path.indexOf(step) + 1))}
        />
      </Line>
      <Files ref={listBox} tabIndex={-1}>
        {fileList.length > 0 ? (
          <FileListViewer
            key={`${drive.owner}/${folderId}`}
            fileList={fileList}
            loadMore={loadMore}
            selectType={selectType}
            selectedFileIdList={files.map(({ fileId }) => fileId)}
            onToggleCheckbox={toggle}
            onSubFolderClick={(step) => {
              // The row that has the focus is about to go.
              listBox.current?.focus();
              // The longer path changes folderId and with it the list's key, so the next folder
              // starts with a fresh list and not at the old scroll position.
              setPath([...path, step]);
            }}
          />
        ) : (
          !error && <Notice>{isLoading ? <SpinLoading /> : t('drive.folder.empty')}</Notice>
        )}
        {error && (
          <Notice role="alert">
            {t('drive.list.failed')}
            <CorVaneButton type="link" onClick={loadMore}>
              {t('misctext.retry')}
            </CorVaneButton>
          </Notice>
        )}
      </Files>
    </CorVaneModal>
  );
}
