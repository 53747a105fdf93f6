import {
  CorVaneCheckbox,
  IconButton,
  MoreIcon,
  TagAIFilledIcon,
  TagsLFilledIcon,
} from 'corvane-component';
import type { ITagNavItem } from 'corvane-core-sdk';
import { DefaultTagColor } from 'corvane-core-sdk/constants';
import { type KeyboardEvent, useRef } from 'react';
import { styled, useTheme } from 'styled-components';
import { getDropdownPanelBodyStyle, Popover } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  handlePickerKey,
  PickerButton,
  PickerLabel,
  pickerRowCss,
  useFocusWhenShown,
} from '../pickerParts.ts';

const Row = styled.div`
  ${pickerRowCss}
  padding-inline-end: 4px;

  > ${PickerButton} {
    flex: 1;
    min-width: 0;
    background: none;
  }

  &:not(:hover, :focus-within, [data-active='true']) > [aria-haspopup] {
    opacity: 0;
  }
`;

export interface TagMenuEntry {
  title: string;
  onClick: () => void;
}

interface TagOptionRowProps {
  tag: ITagNavItem;
  hasCheckbox: boolean;
  state: boolean | 'mixed';
  menuEntries: readonly TagMenuEntry[];
  isMenuOpen: boolean;
  onMenuOpenChange: (isOpen: boolean) => void;
  onChoose: () => void;
  getPopupContainer: () => HTMLElement;
}

export function TagOptionRow(props: TagOptionRowProps) {
  const { tag, hasCheckbox, state, menuEntries, isMenuOpen, onMenuOpenChange } = props;
  const { t } = useTranslation();
  const theme = useTheme();
  const moreButton = useRef<HTMLButtonElement>(null);
  const Icon = tag.ai ? TagAIFilledIcon : TagsLFilledIcon;

  function closeMenu() {
    onMenuOpenChange(false);
    moreButton.current?.focus();
  }

  return (
    <Popover
      open={isMenuOpen}
      trigger={[]}
      placement="rightTop"
      align={{ offset: [12, 0] }}
      arrow={false}
      destroyOnHidden
      styles={{ container: getDropdownPanelBodyStyle(theme) }}
      getPopupContainer={props.getPopupContainer}
      content={<TagMenu entries={menuEntries} onClose={closeMenu} />}
    >
      <Row data-active={isMenuOpen}>
        <PickerButton
          title={tag.name}
          aria-pressed={state}
          // The second click of a double click would take the tag back.
          onClick={({ detail }) => detail <= 1 && props.onChoose()}
        >
          {hasCheckbox && (
            <span inert aria-hidden style={{ display: 'flex' }}>
              <CorVaneCheckbox checked={state === true} indeterminate={state === 'mixed'} />
            </span>
          )}
          <Icon size={16} aria-hidden style={{ color: tag.color || DefaultTagColor }} />
          <PickerLabel>{tag.name}</PickerLabel>
        </PickerButton>
        {menuEntries.length > 0 && (
          <IconButton
            ref={moreButton}
            size={24}
            title={t('misctext.action.more')}
            aria-label={`${t('misctext.action.more')}, ${tag.name}`}
            aria-haspopup="menu"
            aria-expanded={isMenuOpen}
            icon={<MoreIcon size={16} />}
            onClick={() => onMenuOpenChange(!isMenuOpen)}
          />
        )}
      </Row>
    </Popover>
  );
}

function TagMenu({ entries, onClose }: { entries: readonly TagMenuEntry[]; onClose: () => void }) {
  const first = useRef<HTMLButtonElement>(null);
  useFocusWhenShown(first, true);

  function handleKey(event: KeyboardEvent<HTMLElement>) {
    event.stopPropagation();
    if (event.key === 'Escape') onClose();
    else handlePickerKey(event);
  }

  return (
    <div role="menu" style={{ width: 'max-content', maxWidth: 280 }} onKeyDown={handleKey}>
      {entries.map(({ title, onClick }, position) => (
        <PickerButton
          key={title}
          ref={position === 0 ? first : undefined}
          role="menuitem"
          onClick={() => {
            onClose();
            onClick();
          }}
        >
          <PickerLabel>{title}</PickerLabel>
        </PickerButton>
      ))}
    </div>
  );
}
