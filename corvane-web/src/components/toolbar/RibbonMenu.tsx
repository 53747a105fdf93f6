import {
  CorVaneTooltip,
  Dropdown,
  focusRingCss,
  IconButton,
  MoreIcon,
  Resizable,
  resetNativeButtonCss,
  useIsMeasuring,
} from 'corvane-component';
import { Fragment, type ReactNode, useCallback, useMemo } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type CollapsibleToolbarTextProps,
  collapsibleToolbarTextCss,
} from './collapsibleToolbarTextCss.ts';

export interface RibbonMenuItem {
  key: string;
  title: string;
  icon: ReactNode;
  onClick: () => void;
  /** Why the item can't be used; with it the item is disabled. */
  disabledTooltip?: string;
}

export interface RibbonMenuGroup {
  key: string;
  items: RibbonMenuItem[];
}

const Toolbar = styled.div`
  display: flex;
  align-items: center;
  gap: 4px;
  width: max-content;
  color: ${({ theme }) => theme.buttonColorDefaultText};
`;

const Separator = styled.span`
  width: 1px;
  height: 16px;
  margin: 0 4px;
  background: ${({ theme }) => theme.colorBorderSecondary};
`;

const ItemButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: inline-flex;
  align-items: center;
  height: 28px;
  padding: 0 6px;
  border-radius: 4px;
  font-size: ${({ theme }) => theme.fontSizeM};

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &:active {
    background: ${({ theme }) => theme.colorOverlayPress};
  }

  &[aria-disabled='true'] {
    background: none;
    color: ${({ theme }) => theme.buttonColorDefaultDisabledText};
    cursor: not-allowed;
  }
`;

const ItemText = styled.span<CollapsibleToolbarTextProps>`
  ${collapsibleToolbarTextCss}
`;

function ItemView({ item, showTitle }: { item: RibbonMenuItem; showTitle: boolean }) {
  const isMeasuring = useIsMeasuring();
  const { title, icon, onClick, disabledTooltip } = item;
  return (
    <CorVaneTooltip title={disabledTooltip ?? (showTitle ? undefined : title)} placement="bottom">
      {/* Not the attribute "disabled": the keyboard must reach the item to tell why it is off. */}
      <ItemButton
        type="button"
        aria-disabled={Boolean(disabledTooltip)}
        onClick={disabledTooltip ? undefined : onClick}
      >
        {icon}
        {/* Only unfolding is animated: a label that folds late would push the last items out. */}
        <ItemText $show={showTitle} $animated={showTitle && !isMeasuring}>
          {title}
        </ItemText>
      </ItemButton>
    </CorVaneTooltip>
  );
}

interface Fold {
  /** Items with their title, counted from the first. */
  titles: number;
  /** Items in the toolbar; the others are in the menu at its end. */
  items: number;
}

/**
 * A toolbar that adapts to its width: titles fold away from the last item on, and where even the
 * icons don't fit, the last items move into a menu.
 */
export function RibbonMenu({ groups }: { groups: RibbonMenuGroup[] }) {
  const { t } = useTranslation();
  const count = groups.reduce((sum, { items }) => sum + items.length, 0);
  const initialData = useMemo(() => ({ titles: count, items: count }), [count]);

  const shrinkData = useCallback(
    ({ titles, items }: Fold): Fold | undefined => {
      if (titles > 0) return { titles: titles - 1, items };
      // The menu's button takes the place of one item, so the first step moves two.
      const rest = items === count ? items - 2 : items - 1;
      return rest >= 0 ? { titles, items: rest } : undefined;
    },
    [count],
  );
  const growData = useCallback(
    ({ titles, items }: Fold): Fold | undefined => {
      if (items < count) return { titles, items: items === count - 2 ? count : items + 1 };
      return titles < count ? { titles: titles + 1, items } : undefined;
    },
    [count],
  );

  const renderData = useCallback(
    ({ titles, items: shownCount }: Fold) => {
      const all = groups.flatMap((group) => group.items.map((item) => ({ group, item })));
      const hidden = all.slice(shownCount);
      return (
        <Toolbar>
          {all.slice(0, shownCount).map(({ group, item }, index) => (
            <Fragment key={`${group.key}/${item.key}`}>
              {index > 0 && item === group.items[0] && <Separator />}
              <ItemView item={item} showTitle={index < titles} />
            </Fragment>
          ))}
          {hidden.length > 0 && (
            <Dropdown
              trigger={['click']}
              menu={{
                items: hidden.map(({ group, item }) => ({
                  key: `${group.key}/${item.key}`,
                  label: item.title,
                  icon: item.icon,
                  title: item.disabledTooltip,
                  disabled: Boolean(item.disabledTooltip),
                  onClick: item.onClick,
                })),
              }}
            >
              <IconButton title={t('misctext.more')} size={28} icon={<MoreIcon size={16} />} />
            </Dropdown>
          )}
        </Toolbar>
      );
    },
    [groups, t],
  );

  return (
    <Resizable
      initialData={initialData}
      shrinkData={shrinkData}
      growData={growData}
      renderData={renderData}
    />
  );
}
