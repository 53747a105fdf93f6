import type { EditorClipboardEvent, EngineController, Hooks, Plugin } from 'quintel-ostrand/engine';
import {
  OstrandClipboardEvent,
  OstrandDataTransfer,
  readClipboardDataFromHtml,
} from 'quintel-ostrand/view';
import { widgetSdk } from 'veldra/host';

interface HostClipboard {
  html?: string;
  text?: string;
}

async function pasteFromHost(
  { nativeEvent }: EditorClipboardEvent,
  controller: EngineController,
): Promise<void> {
  let clipboard: HostClipboard | null | undefined;
  try {
    clipboard = (await widgetSdk._invoke('biz.brevan.getClipboardData', {})) as typeof clipboard;
  } catch {
    // Without the host's clipboard there is nothing to paste.
    return;
  }
  if (!clipboard || controller.isDestroyed) return;
  const { html = '', text = '' } = clipboard;
  const transfer = new OstrandDataTransfer();
  for (const [type, data] of readClipboardDataFromHtml(html)) transfer.setData(type, data);
  transfer.setData('text/html', html);
  transfer.setData('text/plain', text);
  const event = new OstrandClipboardEvent('ostrandPaste', { nativeEvent });
  controller.run('onOstrandPaste', event.setClipboardData(transfer));
}

/**
 * In the Pallwick host a paste can come without any content. The host has it: it is pasted where
 * the selection is when the host answers.
 */
export const onOstrandPaste: Hooks['onOstrandPaste'] = (event, controller, next) => {
  const { clipboardData, nativeEvent } = event;
  // Files are only in the page's own event.
  const hasContent = [clipboardData, nativeEvent?.clipboardData].some((data) => data?.types.length);
  if (!clipboardData || hasContent) return next();
  void pasteFromHost(event, controller);
  return controller;
};

/** For editors in pages that the Pallwick host shows. */
export const hostClipboardPlugin: Plugin = { key: 'hostClipboard', onOstrandPaste };
