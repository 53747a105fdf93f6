/*
 * Renders a wrapping row of text buttons from menu items. An item with entries is wrapped in a
 * popover menu, and any other reports directly on click. Both ways end in onAction with a path
 * that starts at the action's own key.
 */
import { styled } from 'styled-components';
import type { MenuItem } from 'veldra-next';
import { TextButton } from '../TextButton.ts';
import { PopoverMenu } from './PopoverMenu.tsx';

export interface ActionButtonsProps {
  /** One with entries of its own opens a menu. */
  actions: readonly MenuItem[];
  /** Gets the action's key, and after it the keys of the chosen entry. */
  onAction?: (path: string[]) => void;
  getContainer?: () => HTMLElement | null | undefined;
}

const Row = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 4px;
  margin-left: -8px;
`;

const ActionButton = styled(TextButton)`
  display: inline-flex;
  align-items: center;
  gap: 4px;
`;

export function ActionButtons({ actions, onAction, getContainer }: ActionButtonsProps) {
  return (
    <Row>
      {actions.map(({ key, title = key, icon, items, isDisabled }) => {
        // Without a title the key serves as the text.
        const label = (
          <>
            {icon}
            {title}
          </>
        );
        // An empty items list counts as no menu. With key "a", a plain click reports ["a"], and
        // choosing the path ["b", "c"] in its menu reports ["a", "b", "c"].
        return items?.length ? (
          <PopoverMenu
            key={key}
            items={items}
            getContainer={getContainer}
            onSelect={(path) => onAction?.([key, ...path])}
          >
            <ActionButton type="button" disabled={isDisabled}>
              {label}
            </ActionButton>
          </PopoverMenu>
        ) : (
          <ActionButton
            key={key}
            type="button"
            disabled={isDisabled}
            onClick={() => onAction?.([key])}
          >
            {label}
          </ActionButton>
        );
      })}
    </Row>
  );
}
