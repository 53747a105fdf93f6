import { CorVaneCheckbox, textEllipsisCss } from 'corvane-component';
import type { NetDriveFile } from 'corvane-core-sdk';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import { DriveFileIcon } from '../DriveFileIcon.tsx';
import { Muted, PlainButton } from './pickerStyles.ts';

const Row = styled(PlainButton)<{ $hasCheckboxes: boolean }>`
  box-sizing: border-box;
  display: grid;
  grid-template-columns: ${({ $hasCheckboxes }) => $hasCheckboxes && '16px'} 24px minmax(0, 1fr) auto;
  align-items: center;
  gap: 12px;
  width: 100%;
  height: 40px;
  outline-offset: -2px;
`;

/** A file among the folders to choose from. It only helps the user recognise the place. */
const FixedRow = styled(Row)`
  color: ${({ theme }) => theme.colorTextSecondary};

  && {
    background: none;
  }

  > :first-child {
    opacity: 0.5;
  }
`;

const Name = styled.span`
  ${textEllipsisCss}
`;

export interface FolderStep {
  id: string;
  name: string;
}

export function FileListViewer(props: {
  fileList: readonly NetDriveFile[];
  loadMore: () => void;
  selectType: 'File' | 'Folder';
  onSubFolderClick: (folder: FolderStep) => void;
  selectedFileIdList: readonly string[];
  onToggleCheckbox: (fileId: string) => void;
}) {
  const hasCheckboxes = props.selectType === 'File';

  function renderRow(_: number, { fileId, fileName, isDir, size }: NetDriveFile) {
    const title = (
      <>
        <DriveFileIcon fileName={fileName} isDir={isDir} />
        <Name title={fileName}>{fileName}</Name>
      </>
    );
    if (isDir) {
      const open = () => props.onSubFolderClick({ id: fileId, name: fileName });
      return (
        <Row type="button" $hasCheckboxes={hasCheckboxes} onClick={open}>
          {hasCheckboxes && <span />}
          {title}
        </Row>
      );
    }
    const sizeText = <Muted>{convertFileSizeToDisplayString(size)}</Muted>;
    if (!hasCheckboxes) {
      return (
        <FixedRow as="div" $hasCheckboxes={false}>
          {title}
          {sizeText}
        </FixedRow>
      );
    }
    const toggle = () => props.onToggleCheckbox(fileId);
    return (
      <Row
        as="div"
        $hasCheckboxes
        onClick={({ target }) => {
          // The checkbox handles its own clicks.
          if (target instanceof Element && !target.closest('label')) toggle();
        }}
      >
        <CorVaneCheckbox
          aria-label={fileName}
          checked={props.selectedFileIdList.includes(fileId)}
          onChange={toggle}
        />
        {title}
        {sizeText}
      </Row>
    );
  }
  return (
    <Virtuoso
      data={props.fileList}
      fixedItemHeight={40}
      computeItemKey={(_, { fileId }) => fileId}
      endReached={props.loadMore}
      itemContent={renderRow}
    />
  );
}
