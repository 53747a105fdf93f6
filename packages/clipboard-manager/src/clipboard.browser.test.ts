/*
 * Runs the clipboard code in a real browser, since focus, copy events and picture decoding are
 * what is being checked. The tests cover writing texts, turning pictures into PNG and preparing
 * the clipboard item.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createClip } from './createClip.ts';
import { select } from './hiddenTextarea.ts';
import { getCutData, urlToBlob } from './images.ts';
import { syncClipboardDataToBlob } from './writeFileToClipboard.ts';

haveClipboardAlone();

it('writes texts while another field keeps the focus', async () => {
  const field = document.createElement('textarea');
  document.body.append(field);
  field.focus();
  let isWritten = false;
  const copy = () => {
    isWritten = createClip().write({ 'text/plain': 'a < b\nc', 'text/html': '<b>a</b>' });
  };
  // The copy runs inside a real key press, because browsers tie clipboard access to a user's
  // action.
  field.addEventListener('keydown', copy, { once: true });
  await userEvent.keyboard('{F8}');
  expect(isWritten).toBe(true);
  expect(document.activeElement).toBe(field);
  // Pasting into the plain field proves that the text variant arrived, unescaped and with its line
  // break.
  await userEvent.paste();
  expect(field.value).toBe('a < b\nc');
  field.remove();
});

it('makes a PNG of the part of a picture that its URL names', async () => {
  const canvas = new OffscreenCanvas(40, 20);
  canvas.getContext('2d')?.fillRect(0, 0, 40, 20);
  const url = URL.createObjectURL(await canvas.convertToBlob({ type: 'image/jpeg' }));
  const svg = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"/>';
  // Half of 40 pixels is 20; "wide" is no number, so the full width applies. The ratio sits in a
  // markup comment to keep the SVG valid, and "&" separates it from the comment's end.
  const cases = [
    [url, 40],
    [`${svg}<!--?ratioWidth=0.5&-->`, 20],
    [`${svg}<!--?ratioWidth=wide&-->`, 40],
  ] as const;
  for (const [each, width] of cases) {
    const blob = await urlToBlob(each);
    expect(blob.type).toBe('image/png');
    expect((await createImageBitmap(blob)).width).toBe(width);
  }
  URL.revokeObjectURL(url);
  await expect(urlToBlob('data:image/png,nothing')).rejects.toThrow('could not be loaded');
  // The query ends at "#", so the ratioY behind it is ignored and the default 0 applies.
  expect(getCutData('/a.png?ratioX=0.25#ratioY=1')).toMatchObject({ ratioX: 0.25, ratioY: 0 });
});

it('prepares one item, and leaves a field as writable as it was', () => {
  const contents = { 'image/jpeg': new Blob(['x']), 'text/html': '<b>a</b>', 'a/private': 'x' };
  // The JPEG is offered under the PNG type, and the unknown type is dropped.
  expect(Object.keys(syncClipboardDataToBlob(contents))).toEqual(['image/png', 'text/html']);
  const input = document.createElement('input');
  input.value = 'text';
  for (const isReadOnly of [false, true]) {
    input.readOnly = isReadOnly;
    expect(select(input)).toBe('text');
    expect(input.readOnly).toBe(isReadOnly);
  }
});
