/*
 * Exercises forms and their fields in a real browser, where focus, layout and key strokes count.
 * The helpers render markup into the body, describe text boxes for a form and record the form's
 * events, and the tests compare values and the order of those events. Deferreds are mostly read at
 * once through `resultOf`, so a test can look at a form between two steps without awaiting it. The
 * body is emptied before each test and real timers are restored after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createClass } from '../class/createClass.ts';
import { Component } from '../component/Component.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { LogCollector } from '../log/LogCollector.ts';
import { Menu } from '../menus/Menu.ts';
import { BooleanSelectionMenuList } from '../menus/SelectionMenuList.ts';
import {
  booleanSelectorTpl,
  booleanTextboxTpl,
  checkboxTpl,
  textboxTpl,
} from '../templates/controls.ts';
import { AsynField } from './AsynField.ts';
import { BooleanField } from './BooleanField.ts';
import { BooleanNumberField } from './BooleanNumberField.ts';
import { booleanFieldMix } from './booleanFieldMix.ts';
import { Field } from './Field.ts';
import { type FieldDescriptor, Form, type FormConfig, type FormValues } from './Form.ts';
import { LabelSelector } from './LabelSelector.ts';
import { NumberField } from './NumberField.ts';
import { OkCancelTextbox } from './OkCancelTextbox.ts';
import { Textarea } from './Textarea.ts';
import { Textbox } from './Textbox.ts';

beforeEach(() => document.body.replaceChildren());
afterEach(() => void vi.useRealTimers());

function render(markup: string): HTMLElement {
  return domUtils.append(document.body, markup);
}

/**
 * Each call renders an element of its own, so descriptors can be made before the form exists.
 * Entries in `config` are passed on to the text box.
 */
function textbox(name: string, config: object = {}): FieldDescriptor {
  const cfg_dom_node = render(textboxTpl());
  return { name, cfg_component_type: Textbox, cfg_component_args: { cfg_dom_node, ...config } };
}

/**
 * The listeners are added after the fields, so `events` holds nothing that was fired while the
 * form was set up.
 */
function createForm(descriptors: FieldDescriptor[], config: Partial<FormConfig> = {}) {
  const form = new Form({ cfg_dom_node: render('<div></div>'), ...config });
  form.appendItems(descriptors);
  const events: unknown[] = [];
  const names = ['BeforeSubmitForm', 'SubmitForm', 'AfterSetValues', 'ChangeFormField'] as const;
  for (const name of names) form.on(name, () => events.push(name));
  return { form, events, values: () => resultOf(form.getValues()) as FormValues };
}

/**
 * Reads a deferred without awaiting it, as its handlers run at once when it is settled. A
 * rejection gives its reason, and a deferred that is still pending gives undefined.
 */
function resultOf(deferred: Deferred<unknown>): unknown {
  let result: unknown;
  deferred.always((value) => {
    result = value;
  });
  return result;
}

test('reads and fills its fields, and ignores what has no field', () => {
  const { form, events, values } = createForm([
    textbox('href', { cfg_default_value: () => 'http://' }),
    textbox('text'),
    textbox('secret', { cfg_disable_get_value: 1 }),
  ]);
  // The secret field has no entry at all, as `cfg_disable_get_value` keeps it out of the values.
  expect(values()).toEqual({ href: 'http://', text: '' });
  // An undefined value leaves the field as it is, a name without a field is skipped, and ' a ' is
  // read back trimmed.
  form.setValues({ href: undefined, text: ' a ', nobody: 1 });
  expect(values()).toEqual({ href: 'http://', text: 'a' });
  expect(form.setValues(null).isRejected()).toBe(true);
  // One event for two calls: the rejected `setValues(null)` doesn't fire any.
  expect(events).toEqual(['AfterSetValues']);
  form.clearForm();
  expect(values()).toEqual({ href: 'http://', text: '' });
  // Names are unique within a form, so a second 'text' is refused.
  expect(resultOf(form.appendItem(textbox('text')))).toEqual({ reason: 'PK_EXIST_REJECT' });
});

test('submits once at a time, and is clean before those who wait are told', () => {
  const { form, events } = createForm([textbox('name')]);
  const step = new Deferred<string>();
  // The pending step keeps the form working, so that the second `submit` below meets one that is
  // under way.
  form._doSubmit = () => step;
  form.getItem('name')?.makeDirty();
  let wasDirty: boolean | undefined;
  // This handler is attached while the form submits and runs when `step` resolves. It sees whether
  // the dirty state is gone by then, not merely after everything has settled.
  form.on('SubmitForm', ({ deferred }) => {
    deferred.then(() => {
      wasDirty = form.isFormDirtySync();
    });
  });
  const submitting = form.submit();
  expect(form.isWorking()).toBe(true);
  expect(form.submit().isRejected()).toBe(true);
  step.resolve('saved');
  expect(resultOf(submitting)).toBe('saved');
  expect(wasDirty).toBe(false);
  // The refused second submit leaves no trace in the events.
  expect(events).toEqual(['ChangeFormField', 'BeforeSubmitForm', 'SubmitForm']);
});

test('validates one field after another, or all together', () => {
  // With 0, 'a' passes, 'b' rejects and 'c' isn't asked, which makes 2 calls. With 1, all 3 are
  // asked although 'b' fails.
  for (const [isTogether, count] of [
    [0, 2],
    [1, 3],
  ] as const) {
    const validated = vi.fn();
    const field = (name: string, error?: object) =>
      textbox(name, {
        cfg_validate_func: () => {
          validated();
          // Fields without an error return undefined, which counts as valid.
          return error && Deferred.createRejectedDeferred(error);
        },
      });
    const err = { msg: 'Too long' };
    const { form, events } = createForm([field('a'), field('b', err), field('c')], {
      cfg_validate_together: isTogether,
    });
    expect(resultOf(form.submit())).toEqual({ reason: 'CUSTOM_VALIDATE_REJECT', err });
    expect(validated).toHaveBeenCalledTimes(count);
    // A failed validation stops the form before `SubmitForm`.
    expect(events).toEqual(['BeforeSubmitForm']);
  }
});

test('an asynchronous field makes the form wait, and reports when that takes too long', () => {
  vi.useFakeTimers();
  // Stays pending until the test resolves it, and the form can't read the field before that.
  const ready = new Deferred();
  class SlowField extends createClass({ Extends: Component, Implements: [Field, AsynField] }) {
    static override className = 'SlowField';
    override waitForFieldReady() {
      return ready;
    }
    override getValue() {
      return 'text';
    }
  }
  const { form } = createForm([
    {
      name: 'body',
      cfg_component_type: SlowField,
      cfg_component_args: { cfg_dom_node: render('<div></div>') },
    },
  ]);
  const logs: unknown[] = [];
  const onLog = ({ text }: { text?: string }) => void logs.push(text);
  LogCollector.on('CreateLog', onLog);
  const reading = form.getValues();
  // The dirty state is available at once, even while the values are waiting.
  expect(form.isFormDirtySync()).toBe(false);
  // Long enough for the timeout to be reported, yet the report doesn't settle the reading: it
  // still succeeds once the field is ready.
  vi.advanceTimersByTime(6000);
  expect(reading.isFulfilled()).toBe(false);
  ready.resolve();
  expect(resultOf(reading)).toEqual({ body: 'text' });
  vi.advanceTimersByTime(6000);
  // The collector is shared, so the listener must not outlive this test. The second wait before it
  // shows that a finished reading isn't reported again.
  LogCollector.offByFunc('CreateLog', onLog);
  expect(logs).toEqual(['SlowField[body][getValue] is timeout deferred!!']);
});

test('entries of the tab order share an index', () => {
  const descriptors = [textbox('a'), textbox('b'), textbox('c')];
  class OrderedForm extends Form {
    override _initFields() {
      this.appendItems(descriptors);
    }
  }
  const form = new OrderedForm({
    cfg_dom_node: render('<div></div>'),
    cfg_build_tabindex: ['c', 'nobody', ['a', 'b']],
  });
  // The items come in the order they were added, a, b, c, and not in the tab order.
  const [a, b, c] = form.getItems().map((field) => {
    return (field as Textbox).el.querySelector('input')?.tabIndex ?? 0;
  }) as [number, number, number];
  // If c has index n, the unknown name still uses up n + 1, and a and b share n + 2.
  expect([b - a, a - c]).toEqual([0, 2]);
});

test('a number box takes digits, also of the keypad, and lets the focus go both ways', async () => {
  const before = render('<button>before</button>');
  const field = new NumberField({ cfg_dom_node: render(textboxTpl()) });
  field.focus();
  // The letters and Enter leave nothing behind, so only 1, 2 and 3 remain.
  await userEvent.keyboard('1a{Enter}{Shift>}b{/Shift}23');
  expect(field.getValue()).toBe('123');
  const keypad = new KeyboardEvent('keydown', { keyCode: 99, bubbles: true, cancelable: true });
  // True means that the key was not cancelled. A synthetic event enters no text, so the box still
  // holds '123' and Backspace makes it '12'.
  expect(domUtils.find(field.el, 'input')?.dispatchEvent(keypad)).toBe(true);
  await userEvent.keyboard('{Backspace}');
  expect(field.getValue()).toBe('12');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement).toBe(before);
});

test('keeps the number of what is pasted', () => {
  for (const [text, isSigned, value] of [
    ['12.5px', 0, '12'],
    ['12.5px', 1, '12.5'],
    ['-3', 1, '-3'],
    ['px12', 1, ''],
  ] as const) {
    const field = new NumberField({ cfg_dom_node: render(textboxTpl()), cfg_allow_sigh: isSigned });
    field.setValue(text);
    // Called directly in place of a real paste; `setValue` has put the raw text into the box.
    field._pasteHandler();
    expect(field.getValue()).toBe(value);
  }
});

test('an optional number is on while it has a text, and has no value when it is off', async () => {
  const el = render(booleanTextboxTpl({ text: 'Width' }));
  const field = new BooleanNumberField({ cfg_dom_node: el });
  const checkbox = domUtils.find(el, '[role=checkbox]') as HTMLElement;
  expect(field.getValue()).toBeUndefined();
  field.focus();
  await userEvent.keyboard('8');
  // Typing goes through `makeDirty`, which switches the check box on.
  expect([checkbox.ariaChecked, field.getValue(), field.isDirty()]).toEqual(['true', '8', true]);
  await userEvent.click(checkbox);
  expect(field.getValue()).toBeUndefined();
  // Switching back on finds the '8' still in the box, and deleting this last character switches
  // the field off again.
  await userEvent.click(checkbox);
  await userEvent.click(domUtils.find(el, 'input') as HTMLElement);
  await userEvent.keyboard('{Backspace}');
  expect([checkbox.ariaChecked, field.getValue()]).toEqual(['false', undefined]);
  // A value set by the program switches the field on as well, and is read back as a string.
  field.setValue(100);
  expect(field.getValue()).toBe('100');
  field.clear();
  expect(field.getValue()).toBeUndefined();
});

test('a check box works by mouse and by keyboard', async () => {
  const field = new BooleanField({
    cfg_dom_node: render(checkboxTpl({ text: 'All' })),
    cfg_default_value: true,
  });
  const changes: unknown[] = [];
  field.on('ChangeField', (isOn) => changes.push(isOn));
  // The box starts on, so the click switches it off and the space bar, with the focus left there
  // by the click, on again.
  await userEvent.click(field.el);
  await userEvent.keyboard(' ');
  expect(changes).toEqual([false, true]);
  field.setValue(0);
  field.clear();
  expect(field.getValue()).toBe(true);
});

test('Enter and Escape are the commands of an OK/cancel text box', async () => {
  const field = new OkCancelTextbox({ cfg_dom_node: render(textboxTpl()) });
  const commands: string[] = [];
  field.on('OkCancelKeyCommand', ({ command }) => commands.push(command));
  field.focus();
  // The shortcuts listen to keypress and keyup, so whole key strokes are needed here.
  await userEvent.keyboard('{Enter}{Escape}');
  expect(commands).toEqual(['ok', 'cancel']);
});

test('a text area keeps its white space and fills the given height', () => {
  const el = render(
    '<div style="padding: 5px; border: 1px solid"><textarea style="display: block; box-sizing: border-box; margin: 0"></textarea></div>',
  );
  const field = new Textarea({ cfg_dom_node: el });
  field.setValue(' a\n');
  expect(field.getValue()).toBe(' a\n');
  field.setHeight(100);
  // Padding and border take 2 × 5 + 2 × 1 = 12 pixels, which leaves 88 for the text area.
  expect(el.offsetHeight).toBe(100);
});

test('a selector takes the value of the chosen item, and is changed only by another one', async () => {
  const el = render(booleanSelectorTpl({ text: 'Border' }));
  class OptionalSelector extends createClass({
    Extends: LabelSelector,
    Implements: [booleanFieldMix],
  }) {}
  const field = new OptionalSelector({
    cfg_dom_node: el,
    cfg_default_value: 1,
    cfg_convert_label_func: (value) => `${value}px`,
    cfg_menu_config: {
      type: Menu,
      args: {
        cfg_animation: 0,
        cfg_component: {
          type: BooleanSelectionMenuList,
          args: { cfg_items: ['0', '1', '2'].map((value) => ({ value, text: value })) },
        },
      },
    },
  });
  const changes: unknown[] = [];
  field.on('ChangeField', (item) => changes.push(item));
  const opener = domUtils.find(el, '.e_selector') as HTMLElement;
  const choose = async (value: string) => {
    opener.focus();
    await userEvent.keyboard('{Enter}');
    await userEvent.click(domUtils.find(document, `.e_list_item[_id="${value}"]`) as HTMLElement);
  };
  // The default shows in the opener, but the field has no value while its check box is off.
  expect([opener.textContent, field.getValue()]).toEqual(['1px', undefined]);
  // The default is the number 1 and the item's value the string '1', yet choosing it counts as no
  // change.
  await choose('1');
  expect(changes).toEqual([]);
  await choose('2');
  expect(changes).toMatchObject([{ value: '2' }]);
  // Choosing another item makes the field dirty, which also switches the check box on.
  expect([opener.textContent, field.getValue()]).toEqual(['2px', '2']);
  expect(document.activeElement).toBe(opener);

  field.setLock(true);
  opener.click();
  // Items may remain in the document while hidden; `offsetParent` is null for those.
  expect(domUtils.find(document, '.e_list_item', true).filter((item) => item.offsetParent)).toEqual(
    [],
  );
  field.clear();
  // Clearing also lifts the lock, besides restoring the default and switching the check box off.
  expect([field.isLock(), opener.textContent, field.getValue()]).toEqual([false, '1px', undefined]);
});
