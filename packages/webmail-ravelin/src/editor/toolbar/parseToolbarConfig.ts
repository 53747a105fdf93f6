import type { ToolbarButtonConfig } from '../types.ts';
import { toolbarButtonType } from './toolbarButtonType.ts';

interface CollapseGroup {
  type: 'COLLAPSE';
  id: string;
  iconCls?: string;
  titleKey?: string;
  /** Names separated by semicolons: the line itself is split at blanks. */
  buttonList: string;
}

/**
 * The toolbar's entries in order. The line names them, separated by blanks; a group of buttons is a
 * JSON object without blanks. Unknown names are left out.
 */
export function parseToolbarConfig(
  line: string,
  buttons: readonly ToolbarButtonConfig[],
): ToolbarButtonConfig[] {
  return line
    .split(' ')
    .filter(Boolean)
    .flatMap((item) => {
      const parsed = parseItem(item);
      if (isCollapseGroup(parsed)) return createCollapseEntry(parsed, buttons);
      return buttons.find(({ name }) => name === parsed) ?? [];
    });
}

function parseItem(item: string): unknown {
  try {
    return JSON.parse(item);
  } catch {
    return item;
  }
}

function isCollapseGroup(item: unknown): item is CollapseGroup {
  return (item as Partial<CollapseGroup> | null)?.type === toolbarButtonType.COLLAPSE;
}

function createCollapseEntry(
  { id: name, iconCls, titleKey, buttonList }: CollapseGroup,
  buttons: readonly ToolbarButtonConfig[],
): ToolbarButtonConfig | [] {
  const template = buttons.find((button) => button.name === 'collapsebutton');
  if (!template) return [];
  const { cfg_component_html: render, cfg_component_type, cfg_component_args } = template;
  return {
    name,
    buttonType: toolbarButtonType.COLLAPSE,
    cfg_component_html:
      typeof render === 'function' ? render({ name, iconCls, titleKey } as never) : render,
    cfg_component_type,
    cfg_component_args: { ...cfg_component_args, cfg_button_list: buttonList.replaceAll(';', ' ') },
  };
}
