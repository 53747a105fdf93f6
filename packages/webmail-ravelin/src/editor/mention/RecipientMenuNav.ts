/*
 * Turns a keyword into a visible menu of recipients. A search remembers its query, waits for the
 * supplied function and then either fills and shows the menu or hides it. The menu is a local
 * layer that is created with the first results and reused afterwards, and its choice is passed on
 * as an event of this object.
 */
import { createClass } from '../../class/createClass.ts';
import type { PlacementArgs } from '../../component/showArgs.ts';
import { Deferred } from '../../deferred/Deferred.ts';
import { eventTarget } from '../../events/eventTarget.ts';
import { LocalLayer } from '../../layers/LocalLayer.ts';
import { RecipientMenu, type RecipientMenuRendering } from '../../menus/RecipientMenu.ts';
import type { ListItem } from '../../templates/menuItems.ts';

export type SearchRecipient = (query: { keyword: string }) => PromiseLike<readonly ListItem[]>;

export interface RecipientMenuNavConfig extends RecipientMenuRendering {
  /** Where the menu shows. */
  cfg_show_args_func: () => PlacementArgs;
  /**
   * Asked after each search that has found someone. False hides the menu instead.
   */
  cfg_allow_show_func: () => boolean;
  cfg_search_recipient_func: SearchRecipient;
}

export const recipientLayerId = 'RCP_MENU';

/** Searches for recipients and suggests them in a menu. */
export class RecipientMenuNav extends createClass({ Implements: [eventTarget, LocalLayer] }) {
  static override className = 'RecipientMenuNav';

  declare cfg_show_args_func: RecipientMenuNavConfig['cfg_show_args_func'];
  declare cfg_allow_show_func: RecipientMenuNavConfig['cfg_allow_show_func'];
  declare cfg_search_recipient_func: SearchRecipient;
  declare cfg_recipient_menu_render_handler: RecipientMenuRendering['cfg_recipient_menu_render_handler'];
  declare cfg_recipient_menu_render_args: RecipientMenuRendering['cfg_recipient_menu_render_args'];
  /**
   * The query object of the newest search, compared by identity, so that two searches for the same
   * keyword still differ.
   */
  declare private latest: object;

  constructor(config: RecipientMenuNavConfig) {
    super(config);
  }

  /** Resolves when the results show. Those of an earlier search are dropped. */
  searchNavRecipient(query: { keyword: string }): Deferred<unknown> {
    this.latest = query;
    return Deferred.when(this.cfg_search_recipient_func(query)).then((people) => {
      // Answers can arrive in another order than the searches began. If "An" answers after "Ann"
      // was started, its people are ignored.
      if (this.objectDisposed || this.latest !== query) return;
      if (people.length > 0 && this.cfg_allow_show_func()) this.showRecipients(people);
      else this.getMenu()?.hide();
    });
  }

  getMenu(): RecipientMenu | undefined {
    return this.getLocalLayerIfExist(recipientLayerId) as RecipientMenu | undefined;
  }

  private showRecipients(people: readonly ListItem[]): void {
    const { cfg_recipient_menu_render_handler, cfg_recipient_menu_render_args } = this;
    // Has to be read before `getLocalLayer`, which creates the menu. Otherwise the listener below
    // would be missing, and adding it on each search would report one choice several times.
    const isNew = !this.getMenu();
    const menu = this.getLocalLayer(recipientLayerId, {
      type: RecipientMenu,
      args: { cfg_recipient_menu_render_handler, cfg_recipient_menu_render_args },
    });
    if (isNew) menu.on('SubmitRecipient', (item) => void this.fire('SubmitRecipient', item));
    // The list is filled before the menu is placed, since its size depends on the entries.
    menu.getRecipientMenuList()?.replaceItems(people);
    if (menu.isShown()) menu.fixPosition();
    else menu.show(this.cfg_show_args_func());
  }
}
