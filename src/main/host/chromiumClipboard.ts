import type { DebuggingSession } from './browser/debuggingPipe.ts';
import type { LoopbackTransfer } from './browser/loopbackTransfer.ts';
import type { HostClipboard } from './hostTypes.ts';

/** A page of the application, and whether a user is typing in it. */
export interface ClipboardPage {
  session: DebuggingSession;
  navigation: { mainFrame: string };
  isFocused(): boolean;
}

/** The system's clipboard, which a page of the application reads and writes for us. */
export class ChromiumClipboard implements HostClipboard {
  readonly #findPage: () => ClipboardPage | undefined;
  readonly #transfer: LoopbackTransfer;

  constructor(findPage: () => ClipboardPage | undefined, transfer: LoopbackTransfer) {
    this.#findPage = findPage;
    this.#transfer = transfer;
  }

  async formats(): Promise<string[]> {
    const formats = await this.#run(`
      const items = await navigator.clipboard.read();
      return items.flatMap((item) => item.types);`);
    return formats as string[];
  }

  async read(format: string): Promise<Uint8Array | undefined> {
    let content: Buffer | undefined;
    const address = this.#transfer.expect((received) => {
      content = received;
    });
    await this.#run(`
      const format = ${JSON.stringify(format)};
      const unsanitized = format === 'text/html' ? [format] : [];
      const items = await navigator.clipboard.read({ unsanitized });
      const item = items.find(({ types }) => types.includes(format));
      if (!item) return;
      const content = await item.getType(format);
      await fetch('${address}', { method: 'POST', body: await content.arrayBuffer() });`);
    return content;
  }

  async write(formats: Readonly<Record<string, string | Uint8Array>>): Promise<void> {
    const addresses = Object.entries(formats).map(([format, content]) => [
      format,
      this.#transfer.offer([content]),
    ]);
    await this.#run(`
      const contents = await Promise.all(
        ${JSON.stringify(addresses)}.map(async ([type, address]) => {
          const response = await fetch(address);
          return [type, new Blob([await response.arrayBuffer()], { type })];
        }),
      );
      await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(contents))]);`);
  }

  /** Runs in a world of our own, where the page's scripts have changed nothing. */
  async #run(body: string): Promise<unknown> {
    const page = this.#findPage();
    if (!page) throw new Error('The clipboard needs an open window of the application');
    const { session, navigation } = page;
    const { executionContextId } = await session.send('Page.createIsolatedWorld', {
      frameId: navigation.mainFrame,
    });
    // Pages may use the clipboard only while they have the focus.
    const isLent = !page.isFocused();
    if (isLent) await session.send('Emulation.setFocusEmulationEnabled', { enabled: true });
    try {
      const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
        contextId: executionContextId,
        expression: `(async () => {${body}})()`,
        awaitPromise: true,
        returnByValue: true,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
      return result.value;
    } finally {
      if (isLent) await session.send('Emulation.setFocusEmulationEnabled', { enabled: false });
    }
  }
}
