import type { ShowArgs, ShowHandlers } from '../component/showArgs.ts';
import { appendOnForShow } from '../component/showHandlers.ts';
import { Deferred } from '../deferred/Deferred.ts';
import type { KitEvents } from '../events/KitEvents.ts';
import type { Layer } from '../layers/Layer.ts';
import type { MenuSelector } from './MenuSelector.ts';

/** What the lists in menus can do with a value. */
interface SelectableList {
  select?(value: unknown): unknown;
  scrollItemIntoView?(value: unknown, container: HTMLElement): unknown;
}

/** Connects a selector with the menu that it opens. */
export const menuSelectorHelper = {
  /** The selector takes the value of the item that is chosen, and the menu closes. */
  mergeItemClick<Handlers extends ShowHandlers | null | undefined>(
    handlers: Handlers,
    selector: MenuSelector,
    menu: Pick<Layer, 'hide'>,
    eventName: keyof KitEvents = 'ClickItem' as keyof KitEvents,
  ): Handlers {
    return appendOnForShow(handlers, eventName, (data: unknown) => {
      const item = data as { value?: unknown };
      selector.setValue(item.value).then((isChanged) => {
        if (isChanged && !selector.objectDisposed) selector.makeDirty(item);
      });
      menu.hide();
    });
  },

  /** Resolves with the arguments to show the menu with. */
  buildMenuArgs(selector: MenuSelector, menu: Layer): Deferred<ShowArgs> {
    return Deferred.when(selector.getSelectedValue()).then((value) => {
      const getList = () => menu.getComponent() as SelectableList | null;
      const { cfg_active_cls: activeClass, el } = selector;
      menu.onForShow('AfterShow', () => {
        getList()?.scrollItemIntoView?.(value, menu.getDomNode());
      });
      if (activeClass) {
        menu.onForShow('BeforeShow', () => el.classList.add(activeClass));
        menu.onForShow('AfterHide', () => el.classList.remove(activeClass));
      }
      const onForShow: ShowHandlers = { AfterShow: () => void getList()?.select?.(value) };
      const trigger = selector.cfg_get_trigger_func?.call(selector) ?? selector.getOpener();
      return {
        align: 'RIGHT' as const,
        onForShow: menuSelectorHelper.mergeItemClick(onForShow, selector, menu),
        trigger,
      };
    });
  },
};
