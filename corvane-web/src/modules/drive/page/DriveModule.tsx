import { textEllipsisCss, UploadOneLOutlinedIcon } from 'corvane-component';
import { NetDriveType, RootDirectoryIdInRequestParams } from 'corvane-core-sdk';
import { useState } from 'react';
import { styled } from 'styled-components';
import { NavigationPrimaryButton, SpinLoading } from '#web/components/index.ts';
import {
  useAccountName,
  useAttachmentUploadPermissions,
  useGlobalEnv,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ModuleLayout, useLayoutColumnWidthSetting, useTabTitle } from '#web/layout/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import type { DriveTabState } from '../driveTabConfig.ts';
import { getDriveGroupNameByGroupOwner, useGroupList } from '../groupDrives.ts';
import { NetDriveViewer } from '../list/NetDriveViewer.tsx';
import { useCreateNetDriveFolder } from '../operations/useCreateNetDriveFolder.ts';
import type { FolderStep } from '../picker/FileListViewer.tsx';
import type {
  TransferStationTabProps,
  TransferStationTabState,
} from '../transferStationTabConfig.ts';
import { UploadFileModal } from '../upload/UploadFileModal.tsx';
import { UploadSummary } from '../upload/UploadSummary.tsx';
import { DriveHeader } from './DriveHeader.tsx';
import { DriveNavigation } from './DriveNavigation.tsx';
import { getFolderPathText } from './NetDriveFolderNavigation.tsx';
import {
  getDriveNameByNavigationTypeNonGroup,
  getRootTabState,
  getShownNavigationType,
  isSharedList,
} from './navigationTypes.ts';
import { useSubFolderList } from './useSubFolderList.ts';

const Page = styled.section`
  height: 100%;
`;

const Account = styled.div`
  ${textEllipsisCss}
  padding: 4px 20px 8px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

interface DriveModuleProps {
  tabState: DriveTabState;
  pushState: (state: DriveTabState) => void;
  /** Offers the transfer station and no other drive. */
  isStationOnly?: boolean;
}

export function TransferStationTab({
  tabState: { folderId },
  pushState,
}: TabViewProps<TransferStationTabProps, TransferStationTabState>) {
  return (
    <DriveModule
      isStationOnly
      tabState={{ driveType: NetDriveType.FileTransferStation, folderId }}
      pushState={(state) => pushState({ folderId: state.folderId })}
    />
  );
}

/** Each account has a transfer station with a tab of its own. */
function useStationAccountName({ isStationOnly }: DriveModuleProps): string | undefined {
  const name = useAccountName();
  return isStationOnly ? name : undefined;
}

export function DriveModule(props: DriveModuleProps) {
  const { t } = useTranslation();
  const email = useUserSetting('email');
  const title = t(props.isStationOnly ? 'drive.transfer.station' : 'shell.module.drive');
  const accountName = useStationAccountName(props);
  useTabTitle({ iconType: 'drive', text: accountName ? `${title}, ${accountName}` : title });
  return (
    <Page aria-label={title}>
      {email ? (
        <DrivePage {...props} email={email} />
      ) : (
        <SpinLoading text={t('misctext.loading')} />
      )}
    </Page>
  );
}

function DrivePage(props: DriveModuleProps & { email: string }) {
  const { email, tabState, pushState, isStationOnly } = props;
  const { t } = useTranslation();
  const { navigationWidth, updateNavigationWidth } = useLayoutColumnWidthSetting();
  const { groupList } = useGroupList().groupListReactiveValue;
  const isShareEnabled = useGlobalEnv('booleanConfig')?.netdiskShareEnable === true;
  const { netDriveUploadPermission: uploadPermission } = useAttachmentUploadPermissions();
  const accountName = useStationAccountName(props);
  const [isUploadVisible, setIsUploadVisible] = useState(false);

  const navType = getShownNavigationType(tabState);
  const root = getRootTabState(navType, tabState.activeGroupOwner);
  const isStation = navType === 'transfer-station';
  const drive = {
    owner: root.activeGroupOwner ?? email,
    driveType: isStation ? NetDriveType.FileTransferStation : NetDriveType.NetDisk,
  };
  const subFolderId = tabState.folderId === root.folderId ? undefined : tabState.folderId;
  const folderId = subFolderId ?? root.folderId;
  const targetFolderId = subFolderId ?? RootDirectoryIdInRequestParams;
  const { subFolderList, noteVisit } = useSubFolderList(drive, subFolderId);
  const creation = useCreateNetDriveFolder({ owner: drive.owner });
  const driveName =
    navType === 'group'
      ? (getDriveGroupNameByGroupOwner(drive.owner, groupList) ?? t('disk.label.group'))
      : getDriveNameByNavigationTypeNonGroup(navType, t);

  const isShared = isSharedList(navType);
  const canCreateFolder = !isShared && !isStation;
  const canUpload = !isShared && uploadPermission === 'allowed';

  function openFolder(folder: FolderStep) {
    noteVisit(folder);
    const enteredFrom = isShared ? navType : undefined;
    pushState({ ...root, tagId: undefined, folderId: folder.id, enteredFrom });
  }

  const navigation = (
    <>
      <div style={{ padding: '12px 12px 8px' }}>
        <NavigationPrimaryButton
          icon={<UploadOneLOutlinedIcon size={16} />}
          disabled={!canUpload}
          title={
            uploadPermission === 'denied-by-conditional-access'
              ? t('iam.operation.denied.tooltip')
              : undefined
          }
          onClick={() => setIsUploadVisible(true)}
        >
          {t('drive.upload')}
        </NavigationPrimaryButton>
      </div>
      {accountName && <Account title={accountName}>{accountName}</Account>}
      <DriveNavigation tabState={tabState} onItemClick={pushState} isStationOnly={isStationOnly} />
      <UploadSummary onClick={() => setIsUploadVisible(true)} />
    </>
  );
  const header = (
    <DriveHeader
      {...drive}
      driveName={driveName}
      subFolderList={subFolderList}
      onFolderClick={openFolder}
      onRootFolderClick={() => pushState(root)}
      onCreateFolder={
        canCreateFolder
          ? () => creation.startCreateNetDriveFolder({ parentFolderId: targetFolderId })
          : undefined
      }
    />
  );
  const list = (
    <NetDriveViewer
      {...drive}
      folderId={folderId}
      tagId={subFolderId ? undefined : root.tagId}
      header={header}
      enableShare={navType === 'personal' && isShareEnabled}
      isShowCreator={isShared || navType === 'group'}
      onSubFolderClick={openFolder}
      onUpload={canUpload ? () => setIsUploadVisible(true) : undefined}
      createFolderEditor={canCreateFolder && creation.getEditorIn(targetFolderId)}
    />
  );

  return (
    <>
      <ModuleLayout
        navigation={navigation}
        list={list}
        navigationWidth={navigationWidth}
        onNavigationWidthChange={updateNavigationWidth}
      />
      <UploadFileModal
        {...drive}
        folderId={canUpload ? targetFolderId : undefined}
        folderName={getFolderPathText({ driveName, subFolderList })}
        visible={isUploadVisible}
        onHide={() => setIsUploadVisible(false)}
      />
    </>
  );
}
