import { CorVaneCheckbox, textEllipsisCss } from 'corvane-component';
import type { NetDriveFile } from 'corvane-core-sdk';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import { DriveFileIcon } from '../DriveFileIcon.tsx';
import { Muted, PlainButton } from './pickerStyles.ts';

const Row = styled(PlainButton)`
  box-sizing: border-box;
  display: grid;
  grid-template-columns: 16px 24px minmax(0, 1fr) auto;
  align-items: center;
  gap: 12px;
  width: 100%;
  height: 40px;
  outline-offset: -2px;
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
  function renderRow(_: number, { fileId, fileName, isDir, size }: NetDriveFile) {
    const title = (
      <>
        <DriveFileIcon fileName={fileName} isDir={isDir} />
        <Name title={fileName}>{fileName}</Name>
      </>
    );
    return isDir ? (
      <Row type="button" onClick={() => props.onSubFolderClick({ id: fileId, name: fileName })}>
        <span />
        {title}
      </Row>
    ) : (
      <Row as="div">
        {props.selectType === 'File' ? (
          <CorVaneCheckbox
            aria-label={fileName}
            checked={props.selectedFileIdList.includes(fileId)}
            onChange={() => props.onToggleCheckbox(fileId)}
          />
        ) : (
          <span />
        )}
        {title}
        <Muted>{convertFileSizeToDisplayString(size)}</Muted>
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
