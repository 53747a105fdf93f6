import { AIWritingLOutlinedIcon, AiIconSvgGradientWrapper, MoreIcon } from 'corvane-component';
import { t } from 'i18next';
import type { ReactNode } from 'react';
import type { PromptTemplate, RewriteOption, WritingFeed } from '#web/service/assistant/index.ts';
import type { AiCommand, AiCommandGroup } from './types.ts';

/** An entry of the panel's menus. */
export interface AiMenuItem {
  key: string;
  label: ReactNode;
  icon?: ReactNode;
  onClick?: () => void;
  /** Opens a submenu, or stands below the title of a group. */
  children?: AiMenuItem[];
  popupClassName?: string;
}

export interface AiMenuGroup extends AiMenuItem {
  type: 'group';
  children: AiMenuItem[];
}

const paint = (icon: ReactNode) => <AiIconSvgGradientWrapper>{icon}</AiIconSvgGradientWrapper>;

export function commandsToMenuItems(
  groups: readonly AiCommandGroup[],
  { popupClassName }: { popupClassName?: string },
): AiMenuGroup[] {
  const toItem = ({ key, label, icon, exec, children }: AiCommand): AiMenuItem => ({
    key,
    label,
    icon,
    popupClassName,
    onClick: () => exec?.(),
    ...(children && { children: children.map(toItem) }),
  });
  return groups.map(({ label, children }) => ({
    type: 'group',
    key: label,
    label,
    children: children.map(toItem),
  }));
}

export interface ComposeTemplate extends PromptTemplate {
  use: () => void;
}

/** The first templates, and a submenu with the rest. */
export function composeTemplatesToMenuItemChildren(
  templates: readonly ComposeTemplate[],
  {
    topLevelMaxCountPerGroup,
    popupClassName,
  }: { topLevelMaxCountPerGroup: number; popupClassName?: string },
): AiMenuItem[] {
  const items = templates.map(
    ({ template, name, use }): AiMenuItem => ({
      key: template,
      label: name,
      onClick: use,
      icon: paint(<AIWritingLOutlinedIcon size={16} />),
    }),
  );
  const more = items.splice(topLevelMaxCountPerGroup);
  if (more.length === 0) return items;
  return [
    ...items,
    {
      key: 'more',
      label: t('misctext.more'),
      icon: <MoreIcon size={16} />,
      children: more,
      popupClassName,
    },
  ];
}

export function rewriteOptionsToMenuItems({
  rewriteOptions,
  src,
  nextFeed,
  popupClassName,
  iconSize,
}: {
  rewriteOptions: readonly RewriteOption[];
  /** The answer to rewrite. */
  src: string;
  nextFeed: (startFeed: () => WritingFeed) => void;
  popupClassName?: string;
  iconSize: number;
}): AiMenuItem[] {
  return rewriteOptions.map(({ title, icon: Icon, items, generate }) => ({
    key: title,
    label: title,
    icon: Icon && paint(<Icon size={iconSize} />),
    popupClassName,
    ...(items
      ? {
          children: rewriteOptionsToMenuItems({
            rewriteOptions: items,
            src,
            nextFeed,
            popupClassName,
            iconSize,
          }),
        }
      : { onClick: () => nextFeed(() => generate({ mail: { body: src }, prompt: '' })) }),
  }));
}
