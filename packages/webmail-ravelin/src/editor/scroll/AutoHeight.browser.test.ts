/*
 * Checks that the frame follows the height of its content both ways, and that the scroll position
 * of the outer page can be saved and restored.
 */
import { expect, test } from 'vitest';
import { createTestEditor } from '../testing/createTestEditor.ts';

test('grows and shrinks with its text, and the page around it scrolls', async () => {
  const { editor } = createTestEditor('<p>one</p>', {
    cfg_auto_height: true,
    cfg_scroll_parent: document.body,
  });
  const height = () => editor.getIframe().offsetHeight;
  editor.setContent('<p>one</p>'.repeat(100));
  await expect.poll(height).toBeGreaterThan(2000);
  expect(editor.getDoc().documentElement.scrollHeight).toBeLessThanOrEqual(height());
  document.documentElement.scrollTop = 300;
  editor.saveScrollTop?.();
  // Moved away in between, so that 300 can only come from the restore.
  document.documentElement.scrollTop = 0;
  editor.restoreScrollTop?.();
  expect(document.documentElement.scrollTop).toBe(300);
  editor.setContent('<p>one</p>');
  await expect.poll(height).toBeLessThan(100);
});
