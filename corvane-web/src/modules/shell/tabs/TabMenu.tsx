import { type MenuProps, Spin } from 'antd';
import {
  AppsIcon,
  IconButton,
  LazyDropdown,
  OpenTabIcon,
  PinFilledIcon,
  PinIcon,
} from 'corvane-component';
import type { ComponentType, CSSProperties, KeyboardEvent, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

type MenuItem = NonNullable<MenuProps['items']>[number];
type MenuIcon = ComponentType<{ size?: number }>;

export type TabMenuPinning = {
  /** Returns undefined for a module that can't be pinned, and while pinning is off. */
  isPinned: (moduleType: string) => boolean | undefined;
  onPinnedStatusChange: (moduleType: string, pinned: boolean) => void;
};

export type TabMenuNavigationEntry = {
  moduleType: string;
  label: string;
  icon: MenuIcon;
  onNavigate: () => void;
  isExternal?: boolean;
  isEndingSoon?: boolean;
};

type Labelled = { type?: undefined; key: string; label: ReactNode; icon?: MenuIcon };

export type TabMenuExtraEntry =
  | undefined
  | { type: 'divider' | 'loading' }
  | { type: 'group'; label: ReactNode; children: readonly TabMenuExtraEntry[] }
  | (Labelled & { children: readonly TabMenuExtraEntry[] })
  | (Labelled & { onClick: MenuProps['onClick'] });

type OptionConfig = { style?: CSSProperties; iconSize?: number };

const defaultIconSize = 18;
const defaultSubMenuIconSize = 32;

const MenuButton = styled(IconButton)`
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const Label = styled.span`
  display: flex;
  gap: 8px;
  align-items: center;
  min-width: 160px;
  min-height: 24px;
`;

const Badge = styled.span`
  padding: 0 6px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme }) => theme.colorOrange1};
  background: ${({ theme }) => theme.colorOrange3};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

const PinButton = styled(IconButton)`
  margin: 0 -4px 0 auto;
  color: ${({ theme }) => theme.colorTextTertiary};

  &[aria-pressed='true'] {
    color: ${({ theme }) => theme.colorLink};
  }
`;

/** The menu that opens the modules. The P key pins or unpins the highlighted one. */
export function TabMenu({
  navigationEntries,
  extraEntries = [],
  optionConfig = {},
  isPinned,
  onPinnedStatusChange,
}: TabMenuPinning & {
  navigationEntries: readonly TabMenuNavigationEntry[];
  extraEntries?: readonly TabMenuExtraEntry[];
  optionConfig?: OptionConfig;
}) {
  const { t } = useTranslation();

  const getNavigationItems = () =>
    navigationEntries.map((entry): MenuItem => {
      const { moduleType, label, icon: Icon } = entry;
      const pinned = isPinned(moduleType);
      return {
        key: moduleType,
        style: optionConfig.style,
        icon: <Icon size={optionConfig.iconSize ?? defaultIconSize} />,
        onClick: entry.onNavigate,
        label: (
          <Label>
            {label}
            {entry.isExternal && <OpenTabIcon size={14} />}
            {entry.isEndingSoon && <Badge>{t('misctext.ending.soon')}</Badge>}
            {pinned !== undefined && (
              <PinButton
                size={24}
                tabIndex={-1}
                title={t(pinned ? 'shell.tab.unpin' : 'shell.tab.pin', { name: label })}
                aria-pressed={pinned}
                aria-keyshortcuts="P"
                icon={pinned ? <PinFilledIcon size={14} /> : <PinIcon size={14} />}
                onClick={(event) => {
                  event.stopPropagation();
                  onPinnedStatusChange(moduleType, !pinned);
                }}
              />
            )}
          </Label>
        ),
      };
    });

  function onKeyDown({ code, target }: KeyboardEvent) {
    const isOnItem = target instanceof HTMLElement && target.role === 'menuitem';
    if (code === 'KeyP' && isOnItem) target.querySelector('button')?.click();
  }

  return (
    <LazyDropdown
      menu={() => ({
        items: [...getNavigationItems(), ...toMenuItems(extraEntries, optionConfig)],
        onKeyDown,
      })}
    >
      <MenuButton size={28} title={t('shell.modules')} icon={<AppsIcon size={18} />} />
    </LazyDropdown>
  );
}

function toMenuItems(
  entries: readonly TabMenuExtraEntry[],
  options: OptionConfig,
  path = 'extra',
): MenuItem[] {
  const { style, iconSize } = options;
  return entries.flatMap((entry, index): MenuItem | [] => {
    if (!entry) return [];
    const position = `${path}-${index}`;
    switch (entry.type) {
      case 'divider':
        return { type: 'divider' };
      case 'loading':
        return { key: position, disabled: true, label: <Spin size="small" /> };
      case 'group':
        return {
          type: 'group',
          label: entry.label,
          children: toMenuItems(entry.children, options, position),
        };
    }
    const { key, label, icon: Icon } = entry;
    if ('children' in entry) {
      const icon = Icon && <Icon size={iconSize ?? defaultSubMenuIconSize} />;
      return { key, label, style, icon, children: toMenuItems(entry.children, options, position) };
    }
    const icon = Icon && <Icon size={iconSize ?? defaultIconSize} />;
    return { key, label, style, icon, onClick: entry.onClick };
  });
}
