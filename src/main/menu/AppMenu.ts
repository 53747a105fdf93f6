import { BridgeFragment } from 'desktop-bridge';
import type { AppMenuContract, AppMenuEntry } from '#common/bridge/appMenu.ts';
import type { HostMenuItem } from '../host/index.ts';

export interface MenuItemDescription extends Omit<HostMenuItem, 'label' | 'submenu'> {
  /** A function is called each time the menu is installed. */
  label?: string | (() => string);
  submenu?: readonly MenuItemDescription[];
}

/**
 * The application menu, rebuilt when the language changes. No window has a menu bar, so pages get
 * the installed menu through `fragment` and render it themselves.
 */
export class AppMenu {
  readonly fragment: BridgeFragment<AppMenuContract>;
  readonly #buildMenu: () => readonly MenuItemDescription[];
  readonly #onLanguageChanged: (listener: () => void) => void;
  readonly #template: readonly MenuItemDescription[];
  #items: HostMenuItem[] = [];

  constructor(
    buildMenu: () => readonly MenuItemDescription[],
    onLanguageChanged: (listener: () => void) => void,
  ) {
    this.#buildMenu = buildMenu;
    this.#onLanguageChanged = onLanguageChanged;
    this.#template = buildMenu();
    this.fragment = new BridgeFragment<AppMenuContract>('appMenu', {
      getEntries: () => toEntries(this.#items),
      activate: (_event, key) => findItem(this.#items, key)?.click?.(),
    });
  }

  /** Call it once `fragment` is registered. */
  init(): void {
    this.setApplicationMenu(this.#template);
    this.#onLanguageChanged(() => this.setApplicationMenu(this.#buildMenu()));
  }

  setApplicationMenu(template: readonly MenuItemDescription[]): void {
    this.#items = template.map(resolveItem);
    this.fragment.send('entriesChanged', toEntries(this.#items));
  }
}

function resolveItem({ label, submenu, ...item }: MenuItemDescription): HostMenuItem {
  return {
    ...item,
    label: typeof label === 'function' ? label() : label,
    submenu: submenu?.map(resolveItem),
  };
}

/** Pages show one level; the items of a submenu take its place. */
function toEntries(items: readonly HostMenuItem[]): AppMenuEntry[] {
  return items.flatMap(({ type, key = '', label = '', submenu }): AppMenuEntry[] => {
    if (submenu) return toEntries(submenu);
    return [type === 'separator' ? { type } : { type: 'normal', key, label }];
  });
}

function findItem(items: readonly HostMenuItem[], key: string): HostMenuItem | undefined {
  for (const item of items) {
    const found = item.key === key ? item : findItem(item.submenu ?? [], key);
    if (found) return found;
  }
  return undefined;
}
