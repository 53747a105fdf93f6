import { RightArrowIcon } from 'corvane-component';
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  useState,
} from 'react';
import { styled } from 'styled-components';
import { RowsOnDemand } from '#web/components/RowsOnDemand.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getTipsNumString } from '#web/utils/strings.ts';
import { PickerButton, PickerLabel } from '../pickerParts.ts';
import { type FolderOption, findAncestorIds } from './folderOptions.ts';

export const FolderMenu = styled.div.attrs({ role: 'menu' })`
  min-height: 0;
  overflow-y: auto;
  overscroll-behavior: contain;
`;

const Row = styled(PickerButton)`
  content-visibility: auto;

  &[aria-current='true'] {
    color: ${({ theme }) => theme.colorLinkPrimary};
    font-weight: 500;
  }
`;

const Switcher = styled.span`
  display: grid;
  flex: none;
  place-items: center;
  width: 24px;
  height: 100%;
  margin: 0 -8px;
  color: ${({ theme }) => theme.colorTextTertiary};

  [aria-expanded] > & {
    cursor: pointer;
  }

  [aria-expanded='true'] > & {
    rotate: 90deg;
  }
`;

const Count = styled.span<{ $isBold?: boolean }>`
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
  font-weight: ${({ $isBold }) => ($isBold ? 600 : 400)};
`;

const RedDot = styled.span`
  width: 6px;
  height: 6px;
  border-radius: 50%;
  background: ${({ theme }) => theme.colorError};
`;

export interface FolderRowDetails {
  icon?: ReactNode;
  tipsNum?: number;
  isTipsNumBold?: boolean;
  showRedDot?: boolean;
}

export function AllFoldersRow({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation();
  return (
    <Row role="menuitem" onClick={onClick}>
      <Switcher />
      <PickerLabel>{t('mail.folder.all')}</PickerLabel>
    </Row>
  );
}

/** Unlike `scrollIntoView`, it leaves what lies around the menu in place. */
function scrollMenuTo(row: HTMLElement | null): void {
  const menu = row?.closest<HTMLElement>('[role="menu"]');
  if (!row || !menu) return;
  const top = row.offsetTop - menu.offsetTop;
  if (top + row.offsetHeight > menu.clientHeight) menu.scrollTop = top - menu.clientHeight / 2;
}

interface FolderOptionTreeProps {
  options: readonly FolderOption[];
  selectedFolderId?: string;
  getDetails: (id: string) => FolderRowDetails;
  onSelect: (id: string) => void;
}

export function FolderOptionTree(props: FolderOptionTreeProps) {
  const { options, selectedFolderId, getDetails, onSelect } = props;
  const { t } = useTranslation();
  const [toggled, setToggled] = useState<ReadonlyMap<string, boolean>>(new Map());
  const revealedIds = findAncestorIds(options, selectedFolderId) ?? [];

  function renderRow(
    { id, name, disabled, children }: FolderOption,
    depth: number,
  ): ReactElement[] {
    const { icon, tipsNum, isTipsNumBold, showRedDot } = getDetails(id);
    const hasChildren = children.length > 0;
    const isExpanded = toggled.get(id) ?? revealedIds.includes(id);
    const setExpanded = (next: boolean) => setToggled(new Map(toggled).set(id, next));
    const toggle = (event: MouseEvent) => {
      event.stopPropagation();
      setExpanded(!isExpanded);
    };
    const handleKey = ({ key }: KeyboardEvent) => {
      if (key === 'ArrowRight' || key === 'ArrowLeft') setExpanded(key === 'ArrowRight');
    };
    return [
      <Row
        key={id}
        ref={id === selectedFolderId ? scrollMenuTo : undefined}
        role="menuitem"
        title={name}
        aria-disabled={disabled || undefined}
        aria-current={id === selectedFolderId || undefined}
        aria-expanded={hasChildren ? isExpanded : undefined}
        style={{ paddingInlineStart: 8 + Math.min(depth, 8) * 16 }}
        onClick={() => disabled || onSelect(id)}
        onKeyDown={handleKey}
      >
        <Switcher aria-hidden onClick={hasChildren ? toggle : undefined}>
          {hasChildren && <RightArrowIcon size={12} />}
        </Switcher>
        {icon}
        <PickerLabel>{name}</PickerLabel>
        {showRedDot && <RedDot role="img" aria-label={t('mail.folder.hasNewMail')} />}
        {Boolean(tipsNum) && <Count $isBold={isTipsNumBold}>{getTipsNumString(tipsNum)}</Count>}
      </Row>,
      ...(isExpanded ? children.flatMap((child) => renderRow(child, depth + 1)) : []),
    ];
  }

  const rows = options.flatMap((option) => renderRow(option, 0));
  return <RowsOnDemand rows={rows} currentKey={selectedFolderId} />;
}
