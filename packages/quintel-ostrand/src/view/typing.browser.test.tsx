import { expect, it } from 'vitest';
import { inputMethod, press, renderOstrand } from './testing/renderOstrand.tsx';

it('types, deletes and breaks lines; the host has exactly the text that is shown', async () => {
  const { placeCaret, reported, shown, caret } = await renderOstrand(['Hello', 'World']);
  await placeCaret(0, 5);
  await press(' there{Backspace}{Enter}new');
  expect(shown()).toEqual(['Hello ther', 'new', 'World']);
  expect(reported()).toEqual(shown());
  expect(caret()).not.toBeNull();
});

it('shows what an input method composes, and takes over what it commits', async () => {
  const { placeCaret, reported, shown, controller } = await renderOstrand(['ab']);
  await placeCaret(0, 1);
  await inputMethod.compose('に');
  await inputMethod.compose('にほん');
  expect(shown()).toEqual(['aにほんb']);
  expect(controller.value.document.text).toBe('ab');
  await inputMethod.commit('日本');
  expect(shown()).toEqual(['a日本b']);
  expect(reported()).toEqual(shown());
  await press('x');
  expect(reported()).toEqual(['a日本xb']);
});
