/*
 * Shows the current drive's name beside an arrow button that opens a list with the user's own
 * drive and the group drives. The choice is not stored here: it goes to the caller through
 * onSwitchNetDrive, and the caller passes the drive to show as currentNetDrive. The group list
 * supplies both the entries in the popover and the name on the button.
 */
import { DownArrowOutlinedIcon, IconButton } from 'corvane-component';
import { NetDriveType } from 'corvane-core-sdk';
import { useState } from 'react';
import { styled } from 'styled-components';
import { WithoutArrowPopover } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type DriveGroups, getDriveGroupNameByGroupOwner, useGroupList } from '../groupDrives.ts';
import { PlainButton } from './pickerStyles.ts';

/** The border sets it off from the dialog below, which has the same colour in the dark theme. */
const Drives = styled.div`
  display: grid;
  width: 220px;
  padding: 4px;
  border: 1px solid ${({ theme }) => theme.colorBorderPrimary};
  border-radius: ${({ theme }) => theme.radiusPrimary};
`;

export interface DriveReference {
  type: NetDriveType;
  owner: string;
}

interface SwitchProps {
  userEmail: string;
  onSwitchNetDrive: (drive: DriveReference) => void;
}

function NetDriveSwitcherPopover(
  props: SwitchProps & { groupList: DriveGroups; onClosePopover: () => void },
) {
  const { t } = useTranslation();
  // The personal drive and the group drives differ only by owner here, as the type is NetDisk for
  // both. The owner is also the key, so it must be unique among the groups.
  const renderDrive = (owner: string, name: string) => (
    <PlainButton
      key={owner}
      type="button"
      onClick={() => {
        props.onSwitchNetDrive({ type: NetDriveType.NetDisk, owner });
        // The open state lives in the parent, so a choice has to close the popover itself.
        props.onClosePopover();
      }}
    >
      {name}
    </PlainButton>
  );
  return (
    <Drives>
      {renderDrive(props.userEmail, t('drive.personal.files'))}
      <details>
        <PlainButton as="summary">{t('disk.label.group')}</PlainButton>
        <div style={{ display: 'grid', paddingLeft: 16 }}>
          {props.groupList.map(({ email, name }) => renderDrive(email, name))}
        </div>
      </details>
    </Drives>
  );
}

export function NetDriveSwitcherWithGroup({
  currentNetDrive,
  ...props
}: SwitchProps & { currentNetDrive: DriveReference }) {
  const { t } = useTranslation();
  const { isLoading, error, groupList } = useGroupList().groupListReactiveValue;
  const [isOpen, setIsOpen] = useState(false);
  // A caller that needs a drive name even without the group list must show its own, as the file
  // select modal does.
  if (isLoading || error) return null;
  const close = () => setIsOpen(false);
  // A click on the name sends the current drive again, which the file select modal treats as a way
  // back to the root. An owner without a group name is labelled as the personal drive.
  return (
    <>
      <PlainButton type="button" onClick={() => props.onSwitchNetDrive(currentNetDrive)}>
        {getDriveGroupNameByGroupOwner(currentNetDrive.owner, groupList) ??
          t('drive.personal.files')}
      </PlainButton>
      <WithoutArrowPopover
        trigger="click"
        placement="bottomLeft"
        open={isOpen}
        onOpenChange={setIsOpen}
        content={
          <NetDriveSwitcherPopover {...props} groupList={groupList} onClosePopover={close} />
        }
      >
        <IconButton
          size={24}
          title={t('drive.switch')}
          icon={<DownArrowOutlinedIcon size={12} />}
        />
      </WithoutArrowPopover>
    </>
  );
}
