/*
 * Checks that the page can reach, listen to, rewrite and remove the document of a `LocalIframe`,
 * while scripts inside it stay off.
 */
import { expect, test, vi } from 'vitest';
import { LocalIframe } from './LocalIframe.ts';

test('shows a document in which no script runs, and which the page can use', async () => {
  const element = document.createElement('div');
  document.body.append(element);
  const frame = new LocalIframe({
    cfg_dom_node: element,
    cfg_iframe_values: { iframeCls: 'mail' },
  });
  const window = frame.getIframe().contentWindow as Window & { hasRun?: boolean };
  const settled = new Promise((resolve) => {
    frame.writeDocument({
      bodyContent: `<script>window.hasRun = true</script><img src="data:," onerror="window.hasRun = true"><p onclick="window.hasRun = true">text</p>`,
    });
    // Added in the same task as the write, so the image's error can't be missed. Waiting for it
    // gives the inline `onerror` its chance to run before `hasRun` is checked.
    frame.getBody()?.querySelector('img')?.addEventListener('error', resolve);
  });
  await settled;
  const onClick = vi.fn();
  frame.getBody()?.addEventListener('click', onClick);
  frame.getBody()?.querySelector('p')?.click();
  expect(onClick).toHaveBeenCalledOnce();
  expect(window.hasRun).toBeUndefined();

  frame.writeDocument({ bodyContent: 'next' });
  expect(frame.getBody()?.textContent).toBe('next');
  frame.dispose();
  expect(element.childElementCount).toBe(0);
});
