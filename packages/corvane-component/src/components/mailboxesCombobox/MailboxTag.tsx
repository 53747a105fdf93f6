import { parseMailBoxList } from 'corvane-spec';
import type { MailBoxDisplayItem } from 'corvane-utils';
import { memo, type ReactNode, useState } from 'react';
import { EditIcon } from '../../icons/index.ts';
import { EditControl, TagName } from './comboboxStyles.ts';
import { FocusableItemContainer } from './FocusableItemContainer.tsx';

export interface MailboxTagProps extends MailBoxDisplayItem {
  isSelected: boolean;
  isFocused: boolean;
  /** Whether something would be dropped behind this tag. */
  isDropPlace: boolean;
  disabled: boolean;
  renderWrapper?: (item: MailBoxDisplayItem, children: ReactNode) => ReactNode;
}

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
  const content = <TagName>{name || addr}</TagName>;
  const isAddress = parseMailBoxList(addr) !== null;
  return (
    <FocusableItemContainer
      role="gridcell"
      aria-selected={isSelected}
      aria-description={name && addr}
      aria-invalid={!isAddress}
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
