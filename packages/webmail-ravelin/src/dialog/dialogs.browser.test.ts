/*
 * Drives FormDialog with a real form in a browser, mostly through the keyboard and mouse events a
 * user would cause. Each test opens the dialog with openDialog, whose button is also the element
 * that the focus has to return to. The module variable submitStep decides what the form does on
 * submit. It outlasts a test, so each one sets it before opening the dialog.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ShowArgs } from '../component/showArgs.ts';
import { Deferred } from '../deferred/Deferred.ts';
import * as domUtils from '../dom/domUtils.ts';
import { BooleanField } from '../form/BooleanField.ts';
import { BooleanNumberField } from '../form/BooleanNumberField.ts';
import { Form, type FormValues } from '../form/Form.ts';
import { loadingTpl } from '../templates/controls.ts';
import { cellSettingsDialogTpl } from '../templates/dialogs.ts';
import type { DialogConfig } from './Dialog.ts';
import { FormDialog } from './FormDialog.ts';

// Some tests compare the body's children, so nothing from an earlier test may remain.
beforeEach(() => document.body.replaceChildren());

/**
 * When unset, the form succeeds with its own values. When set, its result decides how the
 * submission ends.
 */
let submitStep: ((values: FormValues) => unknown) | undefined;

class SizeForm extends Form {
  override _initFields(): void {
    const find = (selector: string) => domUtils.find(this.el, selector);
    this.appendItems([
      ...['width', 'height'].map((name) => ({
        name,
        cfg_component_type: BooleanNumberField,
        cfg_component_args: { cfg_dom_node: find(`.e_cell_${name}`) },
      })),
      {
        name: 'applyAll',
        cfg_component_type: BooleanField,
        cfg_component_args: { cfg_dom_node: find('.e_cell_apply_all'), cfg_default_value: true },
      },
    ]);
  }

  override _doSubmit(values: FormValues): unknown {
    return submitStep ? submitStep(values) : values;
  }
}

/** Opens the dialog from a button, as a user would. */
async function openDialog(args: ShowArgs = {}, config: DialogConfig = {}) {
  const button = domUtils.append(document.body, '<button>Settings</button>');
  // Filled only by submissions that succeed, since the listener waits for the deferred.
  const submitted: unknown[] = [];
  let dialog: FormDialog | undefined;
  button.addEventListener('click', () => {
    dialog = new FormDialog({
      cfg_content_render: cellSettingsDialogTpl,
      cfg_component: { type: SizeForm },
      cfg_animation: 0,
      ...config,
    });
    dialog.show({
      ...args,
      onForShow: { SubmitForm: ({ deferred }) => void deferred.then((v) => submitted.push(v)) },
    });
  });
  await userEvent.click(button);
  if (!dialog) throw new Error('The button was not clicked');
  return { button, dialog, submitted };
}

test('works by keyboard, returns the values and gives the focus back', async () => {
  submitStep = undefined;
  const { button, dialog, submitted } = await openDialog({ formValues: { height: 20 } });
  expect(dialog.el.contains(document.activeElement)).toBe(true);
  // One Tab from the first focus leads to the text input for the width, and Enter in that input
  // submits.
  await userEvent.keyboard('{Tab}80{Enter}');
  // The height goes in as the number 20 and comes back as a string. The checkbox for applyAll is
  // untouched and keeps its default of true.
  expect(submitted).toEqual([{ width: '80', height: '20', applyAll: true }]);
  expect(dialog.isShown()).toBe(false);
  expect(document.activeElement).toBe(button);
  // Only the button may remain. If Enter had been passed on to it after the focus returned, a
  // second dialog would have opened.
  await vi.waitFor(() => expect(document.body.children).toHaveLength(1));

  // Space presses the focused button and opens a new dialog, which Escape closes without
  // submitting.
  await userEvent.keyboard(' ');
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(button);
  await vi.waitFor(() => expect([...document.body.children]).toEqual([button]));
});

test('a submit that fails keeps it open, and one that runs can not be left', async () => {
  // The test settles this itself, which holds the form in its working state for as long as needed.
  const saving = new Deferred();
  submitStep = () => saving;
  const { dialog } = await openDialog(
    {},
    {
      cfg_content_render: () =>
        `${loadingTpl()}<p _load_e="1" hidden></p>${cellSettingsDialogTpl()}`,
    },
  );
  const button = (action: string) =>
    domUtils.find(dialog.el, `.e_b[_clk=${action}]`) as HTMLElement;
  const loading = domUtils.find(dialog.el, '[_load_t]') as HTMLElement;
  await userEvent.click(button('ok'));
  saving.progress(0.5);
  expect(domUtils.isShown(loading)).toBe(true);
  // Both ways out are tried while the submission is pending, and the dialog has to ignore them.
  button('cancel').click();
  await userEvent.keyboard('{Escape}');
  expect(dialog.isShown()).toBe(true);
  saving.reject({ reason: 'AJAX_REJECT' });
  expect(domUtils.isShown(loading)).toBe(false);
  expect(domUtils.isShown(domUtils.find(dialog.el, '[_load_e]') as HTMLElement)).toBe(true);
  expect(dialog.isShown()).toBe(true);
  // After the failure the form is no longer working, so the same button now closes the dialog.
  await userEvent.click(button('cancel'));
  expect(dialog.isShown()).toBe(false);
});

test('a double click submits once', async () => {
  submitStep = undefined;
  // The submission succeeds at once, so the first click already starts hiding. The animation
  // setting replaces the helper's 0 so that the second click meets a dialog that is still hiding.
  const { dialog, submitted } = await openDialog({}, { cfg_animation: 1 });
  const ok = domUtils.find(dialog.el, '.e_b[_clk=ok]');
  // Direct clicks follow each other with no await between them, in which the hiding could end.
  ok?.click();
  ok?.click();
  expect(submitted).toHaveLength(1);
  dialog.dispose();
});

test('the page behind it can not be used until it closes', async () => {
  submitStep = undefined;
  const { button, dialog } = await openDialog();
  // The button is inert now, so the browser must refuse it the focus.
  button.focus();
  expect(document.activeElement).not.toBe(button);
  const mask = domUtils.find(document, '.e_d_mask') as HTMLElement;
  // The mask is an empty div, and a fixed height gives the click an area to land on.
  mask.style.height = '20px';
  await userEvent.click(mask);
  expect(dialog.el.contains(document.activeElement)).toBe(true);
  const first = document.activeElement;
  const press = (keys: string) => userEvent.keyboard(keys);
  // Going back from the first field reaches the close icon, then wraps round to Cancel as the last
  // stop. Two steps forward pass the close icon again and end at the first field.
  await press('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement).toBe(domUtils.find(dialog.el, '.e_d_close'));
  await press('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement?.textContent).toBe('Cancel');
  await press('{Tab}{Tab}');
  expect(document.activeElement).toBe(first);
  // Disposing an open dialog, without hiding it first, must also remove the mask and release the
  // page.
  dialog.dispose();
  button.focus();
  expect(document.activeElement).toBe(button);
  expect([...document.body.children]).toEqual([button]);
});
