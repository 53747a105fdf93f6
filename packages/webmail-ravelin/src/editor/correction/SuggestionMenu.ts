/*
 * Shows the suggestions for a word in a menu, with two fixed entries below them for ignoring it,
 * and reports the choice as one of three events. `SuggestionMenu` sets `SuggestionComponent` as
 * its content; the component takes the suggestions from the arguments of each showing and turns
 * clicks into events. Changing the text or the cache is left to the listeners.
 */
import { extend } from '../../class/extend.ts';
import type { ComponentConfig } from '../../component/Component.ts';
import type { ShowArgs } from '../../component/showArgs.ts';
import type { Deferred } from '../../deferred/Deferred.ts';
import { append, find } from '../../dom/domUtils.ts';
import { Menu, type MenuConfig } from '../../menus/Menu.ts';
import { MenuList, type MenuListConfig } from '../../menus/MenuList.ts';
import type { ListItem } from '../../templates/menuItems.ts';
import { spellSuggestionTpl } from '../../templates/menus.ts';
import { div, message } from '../../templates/runtime.ts';

declare module '../../component/showArgs.ts' {
  interface ShowArgs {
    /** What a misspelt word may have been meant to be. */
    suggestion?: readonly string[];
  }
}

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    ClickSpellCheckItem: ListItem;
    IgnoreSpellCheck: undefined;
    IgnoreAllSpellCheck: undefined;
  }
}

/**
 * `command` has to be one of the values that `domClickHandler` compares with, or a click on the
 * entry does nothing.
 */
const ignoreItem = (command: string, textKey: string) =>
  div(
    'e_list_item e_m_item',
    { _clk: command, role: 'menuitem' },
    div('e_m_item_text', {}, message(textKey)),
  );

/** Suggestions, and below them what ignores the word. */
export class SuggestionComponent extends MenuList {
  static override className = 'SuggestionComponent';

  constructor(config: MenuListConfig) {
    super(extend(config, { cfg_item_wrap_class: 'e_spell_suggestion_wrap' }));
  }

  override initialize(config: ComponentConfig): void {
    super.initialize(config);
    const bottom = find(this.el, '.e_spell_list_bottom');
    if (!bottom) return;
    // These entries are added once per component, while the suggestions are replaced before each
    // showing.
    append(bottom, ignoreItem('ignore', 'editor.spellcheck.ignore'));
    append(bottom, ignoreItem('ignore_all', 'editor.spellcheck.ignore.all'));
  }

  override _beforeShow(args: ShowArgs): Deferred<unknown> {
    // Without suggestions the list is emptied, so those of the word before don't stay.
    const items = (args.suggestion ?? []).map((value) => ({ value, text: value }));
    // The base class goes on once the new items are in place.
    return this.replaceItems(items).then(() => super._beforeShow(args));
  }

  override domClickHandler(value: string, node: HTMLElement): void {
    if (value === 'ignore') this.fire('IgnoreSpellCheck');
    else if (value === 'ignore_all') this.fire('IgnoreAllSpellCheck');
    else if (value === 'itemclick') {
      // The event carries the whole item, and a click that leads to no item fires nothing.
      const item = this.getItem(this.findListItemValue(node));
      if (item) this.fire('ClickSpellCheckItem', item);
    }
  }
}

export class SuggestionMenu extends Menu {
  static override className = 'SuggestionMenu';

  constructor(config: MenuConfig = {}) {
    super(
      extend(config, {
        cfg_animation: 0 as const,
        cfg_component: { type: SuggestionComponent },
        cfg_class_name: 'e_m_wrap e_spell_m_wrap',
        cfg_content_render: spellSuggestionTpl,
      }),
    );
  }
}
