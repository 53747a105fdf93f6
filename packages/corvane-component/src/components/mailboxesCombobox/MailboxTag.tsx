import { parseMailBoxList } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { memo, type ReactNode, useState } from 'react';
import { EditIcon } from '../../icons/index.ts';
import { EditControl } from './comboboxStyles.ts';
import { FocusableItemContainer } from './FocusableItemContainer.tsx';

export interface MailboxTagProps extends MailBoxDisplayItem {
  isSelected: boolean;
  isFocused: boolean;
  /** Whether something would be dropped behind this tag. */
  isDropPlace: boolean;
  disabled: boolean;
  renderWrapper?: (item: MailBoxDisplayItem, children: ReactNode) => ReactNode;
}

/** The usual form of an address is told at once, the rest by the rules for mailing lists. */
const isAddress = (text: string) =>
  /^[\w.+-]+@[\w.-]+$/.test(text) || parseMailBoxList(text) !== null;

/** One recipient. The field around handles all its events. */
export const MailboxTag = memo(function MailboxTag({
  addr,
  name,
  isSelected,
  isFocused,
  isDropPlace,
  disabled,
  renderWrapper,
}: MailboxTagProps) {
  const [isHovered, setIsHovered] = useState(false);
  const content = <span data-mailbox-name>{name || addr}</span>;
  return (
    <FocusableItemContainer
      role="gridcell"
      aria-selected={isSelected}
      aria-description={name && addr}
      aria-invalid={!isAddress(addr) || undefined}
      data-mailbox={addr}
      data-drop-place={isDropPlace || undefined}
      draggable={!disabled}
      isFocused={isFocused}
      disabled={disabled}
      onMouseEnter={() => setIsHovered(true)}
      onMouseLeave={() => setIsHovered(false)}
      onDragStart={() => setIsHovered(false)}
    >
      {renderWrapper ? renderWrapper({ addr, name }, content) : content}
      {isHovered && !disabled && (
        <EditControl data-edit>
          <EditIcon size={12} />
        </EditControl>
      )}
    </FocusableItemContainer>
  );
});
