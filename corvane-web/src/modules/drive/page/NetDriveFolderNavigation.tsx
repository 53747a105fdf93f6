/*
 * Draws the path from the drive's root to the shown folder as a row of buttons, and offers the
 * full path as plain text for use elsewhere. The root and the folders are first brought into one
 * list of steps, each with its own click action, so that one loop can draw them and mark the last
 * as current. The component keeps no state: a click only calls a callback from the props.
 */
import { RightArrowOutlinedIcon } from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { FolderStep } from '../picker/FileListViewer.tsx';
import { PlainButton } from '../picker/pickerStyles.ts';

const maxShownFolders = 3;

const Path = styled.nav`
  display: flex;
  flex: 1;
  align-items: center;
  min-width: 0;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeL};

  > svg {
    flex: none;
  }

  > :first-child:not(:only-child) {
    flex: none;
    max-width: 30%;
  }

  > button:not(:first-child, [aria-current]) {
    flex-shrink: 5;
    min-width: 48px;
  }

  > [aria-current] {
    color: ${({ theme }) => theme.colorTextPrimary};
    font-weight: 600;
  }
`;

export interface NetDriveFolderNavigationProps {
  driveName: string;
  subFolderList: readonly FolderStep[];
  onFolderClick: (folder: FolderStep) => void;
  onRootFolderClick: () => void;
}

/**
 * The leading empty string gives the leading slash: drive Files with folders a and b becomes
 * /Files/a/b. Names are joined as they are, and a long path is not shortened.
 */
export function getFolderPathText(
  path: Pick<NetDriveFolderNavigationProps, 'driveName' | 'subFolderList'>,
): string {
  return ['', path.driveName, ...path.subFolderList.map(({ name }) => name)].join('/');
}

/** The path to the shown folder. In a long one, "…" leads to the nearest hidden folder. */
export function NetDriveFolderNavigation(props: NetDriveFolderNavigationProps) {
  const { driveName, subFolderList, onFolderClick, onRootFolderClick } = props;
  const { t } = useTranslation();
  // One folder more than the limit is kept, to serve as the "…" step. For folders A to E the slice
  // gives B, C, D and E, and B is masked; for A to C it gives all three and masks none.
  const steps = [
    { key: '', name: driveName, open: onRootFolderClick, isHidden: false },
    ...subFolderList.slice(-maxShownFolders - 1).map((folder, index, shown) => ({
      key: folder.id,
      name: folder.name,
      open: () => onFolderClick(folder),
      isHidden: index === 0 && shown.length > maxShownFolders,
    })),
  ];
  return (
    <Path aria-label={t('drive.path')}>
      {steps.flatMap(({ key, name, open, isHidden }, index) => {
        // With no folders the drive itself is the last step, and so the current one.
        const isCurrent = index === steps.length - 1;
        return [
          index > 0 && <RightArrowOutlinedIcon key={`${key}>`} size={12} />,
          <PlainButton
            key={key}
            type="button"
            title={name}
            aria-current={isCurrent ? 'location' : undefined}
            onClick={open}
          >
            {isHidden ? '…' : name}
          </PlainButton>,
        ];
      })}
    </Path>
  );
}
