import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { Readable } from 'node:stream';
import { err, GlobalErrCode, ok, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { MailActionMessage } from '#common/bridge/app.ts';
import type { MailFileAction, PreviewEmlContract } from '#common/bridge/previewEml.ts';
import type { PageParams, PreviewEmlPageParams } from '#common/pageParams/index.ts';
import { getLogger } from '../monitor/logger.ts';
import type { SaveAsResult, StreamSaver } from '../service/downloadFile/savers.ts';
import type { PreviewEmlDisplayConfig } from '../service/handOff/index.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import { getPageUrl, setAppViewParams } from '../window/pageUrl.ts';

const logger = getLogger('main.previewEml');
const size = { width: 960, height: 800 };

/** Shows a mail file in a window of its own. */
export type PreviewEml = (filePath: string, displayConfig: PreviewEmlDisplayConfig) => void;

export function createPreviewEmlController({
  saveAs,
  createWindow,
  getPageParams,
  startCompose,
}: {
  saveAs: StreamSaver<SaveAsResult>;
  startCompose: (action: MailFileAction, mail: MailActionMessage) => void;
  createWindow: SecureWindowFactory;
  getPageParams: () => PageParams;
}): { previewEml: PreviewEml; fragment: BridgeFragment<PreviewEmlContract> } {
  const files = new Map<number, string>();

  const fragment = new BridgeFragment<PreviewEmlContract>('previewEml', {
    async readFile({ sender }) {
      const filePath = files.get(sender.id) ?? '';
      try {
        return serializeResult<Uint8Array>(ok(new Uint8Array(await readFile(filePath))));
      } catch (cause) {
        const reason = `read mail file ${filePath} failed`;
        return serializeResult<Uint8Array>(
          err({ code: GlobalErrCode.IO_READ_FILE_ERROR, reason, cause }),
        );
      }
    },
    async saveAttachment(_event, { name, data }) {
      const saved = await saveAs({
        filename: name,
        getStream: async () => ok(Readable.from([data])),
      });
      const isCancelled =
        saved.isErr() &&
        saved.value.code === GlobalErrCode.ATTACHMENT_DOWNLOAD_USER_CANCEL_SELECT_FILE;
      return serializeResult(isCancelled ? ok() : saved.applyOnOk(() => undefined));
    },
    startCompose: (_event, action, mail) => startCompose(action, mail),
  });

  async function open(filePath: string, displayConfig: PreviewEmlDisplayConfig): Promise<void> {
    const window = await createWindow({ ...size, title: basename(filePath) }, { bridge: true });
    files.set(window.id, filePath);
    window.on('closed', () => files.delete(window.id));
    window.on('readyToShow', () => void window.show());
    const params: PreviewEmlPageParams = { ...getPageParams(), filePath, displayConfig };
    await window.loadUrl(setAppViewParams({ url: getPageUrl('previewEml'), params }).href);
  }

  let lastOpening = Promise.resolve();
  return {
    fragment,
    previewEml(filePath, displayConfig) {
      // One after another: the file that came last lies on top.
      lastOpening = lastOpening
        .then(() => open(filePath, displayConfig))
        .catch((error) => logger.error('preview mail failed', error));
    },
  };
}
