/*
 * Mounts the editor with the clipboard plug-in and a fake host, then sends it two paste events
 * through the controller. The first is empty and must be filled by the host; the second brings its
 * own text and must leave the host alone.
 */
import type { EngineController } from 'quintel-ostrand/engine';
import { OstrandClipboardEvent, OstrandDataTransfer } from 'quintel-ostrand/view';
import { afterEach, expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { templateInputSerializer } from '../prompt/templateInputSerializer.ts';
import { OstrandEditor } from './OstrandEditor.tsx';
import { hostClipboardPlugin } from './onOstrandPaste.ts';

const plugins = [hostClipboardPlugin];

afterEach(() => {
  // The fake host is a global, so it would otherwise leak into later tests.
  globalThis.pallwick = undefined;
});

it('takes an empty paste from the host’s clipboard, and asks for it once', async () => {
  const invoke = vi.fn(async () => ({ html: '<p>from the host</p>', text: 'from the host' }));
  globalThis.pallwick = { platform: 'pc', version: '7.0.0', language: 'en', invoke };
  let controller: EngineController | undefined;
  await render(
    <OstrandEditor
      value={templateInputSerializer.text2Value('')}
      plugins={plugins}
      setController={(created) => {
        controller = created;
      }}
    />,
  );
  // The controller arrives through a callback, and paste would silently do nothing without it.
  await expect.poll(() => controller).toBeDefined();
  const paste = (transfer: OstrandDataTransfer) => {
    const event = new OstrandClipboardEvent('ostrandPaste');
    controller?.run('onOstrandPaste', event.setClipboardData(transfer));
  };
  paste(new OstrandDataTransfer());
  // The host answers asynchronously, hence the polling.
  await expect.poll(() => controller?.value.document.text).toBe('from the host');
  expect(invoke).toHaveBeenCalledExactlyOnceWith('biz.brevan.getClipboardData', {});

  const filled = new OstrandDataTransfer();
  filled.setData('text/plain', ', and more');
  paste(filled);
  await expect.poll(() => controller?.value.document.text).toBe('from the host, and more');
  // Still one call: the text/plain entry gives the second transfer a type, so the plug-in passes
  // it on.
  expect(invoke).toHaveBeenCalledOnce();
});
