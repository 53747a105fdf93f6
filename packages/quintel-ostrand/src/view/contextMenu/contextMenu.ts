/*
 * Builds the entries of the editor's menu as plain data; choosing one is handled elsewhere through
 * its action type. contextMenu reads the state of the selection and the texts of the locale, then
 * creates each entry with a factory that is told whether to disable it. Entries of further
 * plug-ins come from `next()` and go behind.
 */
import type { ComponentType, SVGProps } from 'react';
import type { EngineController, Hook } from '../../engine/index.ts';
import { isPlainObject } from '../../model/index.ts';
import * as actions from './actions.ts';
import { Copy, Cut, Paste, Select, SelectAll } from './icons.tsx';

/**
 * An entry either names an action or opens a `subMenu`.
 */
export interface MenuEntry {
  name: string;
  action?: { type: string };
  key: string;
  role?: string;
  icon?: ComponentType<SVGProps<SVGSVGElement>>;
  options?: {
    hotKey?: string;
    /** Also in the menu of touch screens. */
    mobile?: boolean;
    disable?: boolean;
    disableTip?: string;
    group?: number;
  };
  subMenu?: readonly MenuEntry[];
}

/**
 * Merges the hook into the engine's own interface, so that plug-ins can define it with its types
 * checked.
 */
declare module '../../engine/Plugin.ts' {
  interface Hooks {
    /** The entries of the editor's menu. Plug-ins put theirs before or behind those of `next()`. */
    contextMenu: Hook<[], readonly MenuEntry[]>;
  }
}

/**
 * A host's texts are laid over these, so it needs to give only those it changes.
 */
const defaultLocale = {
  paste: 'Paste',
  /** Without a text, there is no choice of formats. */
  optionalPaste: '',
  sourceFormat: 'Keep format',
  matchFormat: 'Match format',
  textFormat: 'Text only',
  copy: 'Copy',
  cut: 'Cut',
  delete: 'Delete',
  select: 'Select',
  selectAll: 'Select all',
};

export type MenuLocale = typeof defaultLocale;

export interface MenuPattern {
  isCollapsed: boolean;
  isInVoid: boolean;
  canCopy: boolean;
  readOnly: boolean;
}

/**
 * A collapsed selection made by a table counts as a range here, whereas `isInVoid` goes by the
 * selection's own state. A quick preview counts as read-only.
 */
export function getDefaultMenuPattern(controller: EngineController): MenuPattern {
  const { document, selection } = controller.value;
  const { isCollapsed, anchor, data } = selection;
  return {
    isCollapsed: isCollapsed && !data.isByTable,
    isInVoid: isCollapsed && document.hasVoidParent(anchor.key, controller),
    canCopy: controller.canCopy,
    readOnly: controller.readOnly || Boolean(controller.query('isQuickPreview')),
  };
}

/**
 * Plug-ins may answer with anything; what isn't a string becomes an empty tip.
 */
const getTip = (controller: EngineController, kind: 'copy' | 'cut'): string => {
  const tip = controller.query(`clipboard:${kind}DisableTip`);
  return typeof tip === 'string' ? tip : '';
};

/**
 * The first call binds what stays the same for a whole menu, the second what depends on the
 * selection.
 */
type GetEntry = (
  controller: EngineController,
  locale: MenuLocale,
) => (disable: boolean, mobile?: boolean) => MenuEntry;

export const getCopyMenu: GetEntry =
  (controller, locale) =>
  (disable, mobile = false) => ({
    name: locale.copy,
    action: { type: actions.ACTION_COPY },
    key: 'copy',
    role: 'copy',
    icon: Copy,
    options: { hotKey: 'mod+c', mobile, disable, disableTip: getTip(controller, 'copy') },
  });

export const getCutMenu: GetEntry =
  (controller, locale) =>
  (disable, mobile = false) => ({
    name: locale.cut,
    action: { type: actions.ACTION_CUT },
    key: 'cut',
    role: 'cut',
    icon: Cut,
    options: { hotKey: 'mod+x', mobile, disable, disableTip: getTip(controller, 'cut') },
  });

/**
 * There are tips for copying and cutting only, so deleting shares the one for cutting.
 */
export const getDeleteMenu: GetEntry =
  (controller, locale) =>
  (disable, mobile = false) => ({
    name: locale.delete,
    action: { type: actions.ACTION_DELETE },
    key: 'delete',
    role: 'delete',
    options: { mobile, disable, disableTip: getTip(controller, 'cut') },
  });

export const getPasteMenus =
  (controller: EngineController, locale: MenuLocale) =>
  (disable: boolean): MenuEntry[] => {
    const disableTip = getTip(controller, 'cut');
    const paste: MenuEntry = {
      name: locale.paste,
      action: { type: actions.ACTION_PASTE },
      key: 'paste',
      role: 'paste',
      icon: Paste,
      options: { hotKey: 'mod+v', mobile: true, disable, disableTip },
    };
    // By default this text is empty, and the menu has a single paste entry.
    if (!locale.optionalPaste) return [paste];
    // The formats have no `disable` of their own; the entry that opens them carries it.
    const createFormat = (name: string, type: string, key: string): MenuEntry => ({
      name,
      action: { type },
      key,
      role: key,
      options: { mobile: false },
    });
    const optionalPaste: MenuEntry = {
      name: locale.optionalPaste,
      key: 'optionalPaste',
      options: { mobile: false, disable, disableTip },
      subMenu: [
        createFormat(locale.sourceFormat, actions.ACTION_PASTE, 'source'),
        createFormat(locale.matchFormat, actions.ACTION_PASTE_MATCH, 'match'),
        createFormat(locale.textFormat, actions.ACTION_PASTE_TEXT, 'text'),
      ],
    };
    return [paste, optionalPaste];
  };

/**
 * Never disabled, since selecting doesn't change the document and works in read-only mode too.
 */
export const selectMenus = (locale: MenuLocale): MenuEntry[] => [
  {
    name: locale.select,
    action: { type: actions.ACTION_SELECT },
    key: 'select',
    icon: Select,
    options: { mobile: true, group: 10 },
  },
  {
    name: locale.selectAll,
    action: { type: actions.ACTION_SELECT_ALL },
    key: 'select-all',
    icon: SelectAll,
    options: { hotKey: 'mod+a', mobile: true, group: 10 },
  },
];

/**
 * Looks for the texts under plugins.contextMenu; if any step isn't a plain object, the defaults
 * are used.
 */
function getLocale(configs: unknown): MenuLocale {
  const plugins = isPlainObject(configs) ? configs.plugins : undefined;
  const locale = isPlainObject(plugins) ? plugins.contextMenu : undefined;
  return isPlainObject(locale) ? { ...defaultLocale, ...locale } : defaultLocale;
}

/** Returns the entries for what is selected now, followed by those of the other plug-ins. */
export const contextMenu =
  (configs?: Readonly<Record<string, unknown>>) =>
  (controller: EngineController, next: () => readonly MenuEntry[] | null | undefined) => {
    const { isCollapsed, isInVoid, canCopy, readOnly } = getDefaultMenuPattern(controller);
    const locale = getLocale(configs);
    const copy = getCopyMenu(controller, locale);
    const cut = getCutMenu(controller, locale);
    const paste = getPasteMenus(controller, locale)(readOnly);
    const remove = getDeleteMenu(controller, locale);
    // At a caret in text there is nothing to copy, cut or delete, so those are disabled and the
    // select entries are added. For a range or a void node the select entries are left out. In
    // read-only mode copying stays possible only for a range with `canCopy`: true && (false ||
    // false) gives an enabled entry, while cutting and deleting are disabled.
    const entries =
      isCollapsed && !isInVoid
        ? [copy(true), cut(true), ...paste, remove(true), ...selectMenus(locale)]
        : [
            copy(readOnly && (!canCopy || isCollapsed), !isCollapsed),
            cut(readOnly, !isCollapsed),
            ...paste,
            remove(readOnly),
          ];
    // `next()` may return nothing when no other plug-in adds entries.
    return [...entries, ...(next() ?? [])];
  };
