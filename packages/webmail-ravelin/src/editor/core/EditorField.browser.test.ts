/*
 * Runs an editor that is also a form field in a real browser, first with a plugin that holds back
 * its start, then with an upload under way. Field operations called early have to wait, and the
 * awaited results show when they take effect.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BaseObject } from '../../class/BaseObject.ts';
import { createClass } from '../../class/createClass.ts';
import { Deferred } from '../../deferred/Deferred.ts';
import { Undo } from '../undo/Undo.ts';
import { EditorAsynField } from './EditorAsynField.ts';
import { EditorField } from './EditorField.ts';
import { RavelinEditor } from './RavelinEditor.ts';

class FieldEditor extends createClass({
  Extends: RavelinEditor,
  Implements: [EditorField, EditorAsynField],
}) {}

test('serves as a field of a form, whose operations wait for the editor and its work', async () => {
  const start = Promise.withResolvers<void>();
  class SlowPlugin extends BaseObject {
    initPlugin = () => start.promise;
  }
  const element = document.createElement('div');
  document.body.append(element);
  const editor = new FieldEditor({ cfg_dom_node: element, cfg_plugins: [SlowPlugin, Undo] });
  onTestFinished(() => {
    editor.dispose();
    element.remove();
  });
  const onChange = vi.fn();
  editor.on('ChangeField', onChange);
  const written = editor.setValue('<p>one</p>');
  expect(editor.getContent()).not.toContain('one');
  start.resolve();
  await written;
  expect(await editor.getValue()).toBe('<p>one</p>');
  // Setting the value in code doesn't count as a change; the typing below does.
  expect(onChange).not.toHaveBeenCalled();

  editor.focus();
  await userEvent.keyboard('{Control>}{End}{/Control} two');
  await expect.poll(() => onChange.mock.calls.length).toBe(1);
  expect(await editor.isDirty()).toBe(true);
  await userEvent.keyboard('{Control>}z{/Control}{Control>}z{/Control}');
  // Undo stops at the value that was set, because `setValue` clears the undo steps first.
  expect(await editor.getValue()).toBe('<p>one</p>');

  const upload = new Deferred();
  editor.appendEditorWorkingDeferred(upload);
  const value = Deferred.when(editor.getValue());
  expect(value.isFulfilled()).toBe(false);
  // Failed work counts as finished, and the waiting value is there at once, with no `await`
  // between.
  upload.reject();
  expect(value.isFulfilled()).toBe(true);
});
