/*
 * Opens and closes menus and dialogs many times, then checks that neither nodes nor objects
 * remain. Each round hands back weak references, which do not keep their targets alive, so one
 * that still yields an object after a collection shows that something else holds it. Fake timers
 * let the delayed disposal finish within its round, and real ones return before the polling, which
 * has to wait for real time.
 */
import { expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { FormDialog } from '../dialog/FormDialog.ts';
import * as domUtils from '../dom/domUtils.ts';
import { Form } from '../form/Form.ts';
import { LabelSelector } from '../form/LabelSelector.ts';
import { Textbox } from '../form/Textbox.ts';
import { Menu } from '../menus/Menu.ts';
import { MenuList } from '../menus/MenuList.ts';
import { selectorTpl, textboxTpl } from '../templates/controls.ts';

const listMenu = {
  cfg_animation: 0 as const,
  cfg_component: {
    type: MenuList,
    args: { cfg_items: [{ value: 1, text: 'One' }] },
  },
};

class NameForm extends Form {
  override _initFields(): void {
    // The nodes must be in the form first, because the items below receive them in their
    // configuration.
    const nodes = {
      name: domUtils.append(this.el, textboxTpl()),
      size: domUtils.append(this.el, selectorTpl()),
    };
    this.appendItems([
      {
        name: 'name',
        cfg_component_type: Textbox,
        cfg_component_args: { cfg_dom_node: nodes.name, cfg_required: 1, cfg_empty_text: 'Name?' },
      },
      {
        name: 'size',
        cfg_component_type: LabelSelector,
        cfg_component_args: {
          cfg_dom_node: nodes.size,
          cfg_menu_config: { type: Menu, args: listMenu },
        },
      },
    ]);
  }
}

/** Opens and closes a menu and a dialog with a form and another menu, in which something was done. */
function useLayers(trigger: HTMLElement): WeakRef<object>[] {
  const menu = new Menu(listMenu);
  menu.show({ trigger });
  menu.hide();

  const dialog = new FormDialog({ cfg_component: { type: NameForm }, cfg_animation: 0 });
  dialog.show({ trigger, formValues: { size: 2 } });
  const form = dialog.getComponent() as Form;
  // The required `name` was given no value, so the form is submitted incomplete.
  form.submit();
  const selector = form.getItem('size') as LabelSelector;
  // Opening the selector creates its menu, which the next line can then find as a local layer.
  selector.domClickHandler('open');
  const nested = selector.getLocalLayerIfExist('SELECTOR_MENU') as Menu;
  domUtils.find(nested.el, '.e_list_item')?.click();
  dialog.hide();
  return [menu, menu.el, dialog, dialog.el, form, nested].map((object) => new WeakRef(object));
}

test('nothing stays in the document or in memory after a thousand openings', async () => {
  document.body.innerHTML = '<button>Open</button>';
  const trigger = document.body.firstElementChild as HTMLElement;
  trigger.focus();
  vi.useFakeTimers();
  // Each round opens three layers, the menu, the dialog and the nested menu, so 334 rounds make
  // 1002 openings and leave 334 × 6 = 2004 references.
  const used = Array.from({ length: 334 }, () => {
    const references = useLayers(trigger);
    // They dispose themselves after they are hidden.
    vi.runAllTimers();
    return references;
  }).flat();
  vi.useRealTimers();
  expect(document.body.childElementCount).toBe(1);
  expect(document.activeElement).toBe(trigger);
  await expect
    .poll(async () => {
      // A page cannot force a collection itself, so this goes through the browser's debugging
      // protocol.
      await cdp().send('HeapProfiler.collectGarbage');
      // The latest ones may still be on the stack.
      return used.filter((reference) => reference.deref()).length;
    })
    .toBeLessThan(20);
});
