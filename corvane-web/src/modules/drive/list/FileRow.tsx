import {
  CorVaneCheckbox,
  IconButton,
  MoreLOutlinedIcon,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import type { NetDriveFile } from 'corvane-core-sdk';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { decode } from 'html-entities';
import { type MouseEvent, memo, type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatRemainTimeToText, formatServiceTime } from '#web/utils/index.ts';
import { DriveFileIcon } from '../DriveFileIcon.tsx';

export const rowHeight = 40;

export type ExtraColumn = 'creator' | 'expiry' | undefined;

/** The grid sets `--columns`. */
export const Row = styled.div`
  box-sizing: border-box;
  display: grid;
  grid-template-columns: var(--columns);
  align-items: center;
  gap: 12px;
  height: ${rowHeight}px;
  padding: 0 8px 0 16px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  color: ${({ theme }) => theme.colorTextSecondary};
  contain: strict;
  user-select: none;

  > * {
    ${textEllipsisCss}
  }

  > :first-child {
    display: flex;
    overflow: visible;
  }

  > [data-size] {
    padding-right: 12px;
    text-align: end;
    font-variant-numeric: tabular-nums;
  }

  &[aria-selected]:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &&[aria-selected='true'] {
    background: ${({ theme }) => theme.colorPrimary3};
  }

  :focus-visible &[data-active] {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
    outline-offset: -2px;
  }
`;

export const Cell = styled.div.attrs<{ role?: string }>(({ role = 'gridcell' }) => ({ role }))``;

export const NameCell = styled(Cell)`
  display: flex;
  align-items: center;
  gap: 12px;
  height: 100%;
  color: ${({ theme }) => theme.colorTextPrimary};
`;

const NameButton = styled.button`
  ${resetNativeButtonCss}
  ${textEllipsisCss}

  &:hover {
    text-decoration: underline;
  }
`;

export type RowGesture = 'click' | 'tick' | 'open' | 'menu';

interface FileRowProps {
  id: string;
  file: NetDriveFile;
  index: number;
  extraColumn: ExtraColumn;
  isSelected: boolean;
  isActive: boolean;
  /** Replaces the name. */
  editor: ReactNode;
  onGesture: (gesture: RowGesture, index: number, event: MouseEvent) => void;
}

export const FileRow = memo((props: FileRowProps) => {
  const { file, index, extraColumn, isSelected, editor } = props;
  const { t } = useTranslation();
  const [isHovered, setIsHovered] = useState(false);
  const report = (gesture: RowGesture) => (event: MouseEvent) => {
    event.stopPropagation();
    if (!editor) props.onGesture(gesture, index, event);
  };

  function getExpiry() {
    if (file.neverExpires) return t('mail.large.attachment.unlimited');
    return file.remainTime === undefined ? '' : formatRemainTimeToText(file.remainTime);
  }

  return (
    <Row
      role="row"
      id={props.id}
      aria-rowindex={index + 2}
      aria-selected={isSelected}
      data-active={props.isActive || undefined}
      onClick={report('click')}
      onContextMenu={report('menu')}
      onPointerEnter={() => setIsHovered(true)}
      onPointerLeave={() => setIsHovered(false)}
    >
      <Cell onClick={(event) => event.stopPropagation()}>
        <CorVaneCheckbox
          tabIndex={-1}
          aria-label={file.fileName}
          checked={isSelected}
          onClick={report('tick')}
        />
      </Cell>
      <NameCell>
        <DriveFileIcon {...file} />
        {editor || (
          <NameButton type="button" tabIndex={-1} title={file.fileName} onClick={report('open')}>
            {file.fileName}
          </NameButton>
        )}
      </NameCell>
      {extraColumn === 'creator' && (
        <Cell title={file.creator?.displayEmail}>
          {file.creator?.displayName || file.creator?.displayEmail}
        </Cell>
      )}
      {extraColumn === 'expiry' && <Cell>{getExpiry()}</Cell>}
      <Cell data-size>{file.isDir ? '' : convertFileSizeToDisplayString(file.size)}</Cell>
      <Cell>{formatServiceTime(decode(file.updateTime))}</Cell>
      <Cell style={{ display: 'flex' }}>
        {(isHovered || isSelected) && (
          <IconButton
            tabIndex={-1}
            size={28}
            aria-haspopup="menu"
            title={t('misctext.action.more')}
            icon={<MoreLOutlinedIcon size={16} />}
            onClick={report('menu')}
          />
        )}
      </Cell>
    </Row>
  );
});
