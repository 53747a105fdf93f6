import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { EditCommand, HostWindowOptions, PageLabels } from '../hostTypes.ts';
import { type FrameRequest, hideBrowser } from './inPage/hideBrowser.ts';
import { isBrowserShortcut } from './inPage/isBrowserShortcut.ts';
import { showEditMenu } from './inPage/showEditMenu.ts';
import { showLoadFailure } from './inPage/showLoadFailure.ts';

/** Scripts of the host see a page's document in this world, but not the page's own scripts. */
export const hostWorld = 'desktop host';

const binding = 'postFrameRequest';

/** Keeps the browser out of sight in all frames of one window. */
export class FrameScripts {
  readonly #page: DebuggingSession;
  readonly #getLabels: () => PageLabels;
  readonly #openLink: (url: string) => void;
  readonly #closeWindow: () => void;
  readonly #source: string;

  constructor(
    page: DebuggingSession,
    { title, fullscreenable, startScript }: HostWindowOptions,
    window: { getPageLabels(): PageLabels; openLink(url: string): void; close(): void },
  ) {
    this.#page = page;
    this.#getLabels = window.getPageLabels;
    this.#openLink = window.openLink;
    this.#closeWindow = window.close;
    this.#source = `globalThis.takeLabels = (${hideBrowser})({
      post: (request) => ${binding}(JSON.stringify(request)),
      isBrowserShortcut: ${isBrowserShortcut},
      showEditMenu: ${showEditMenu},
      showLoadFailure: ${showLoadFailure},
      title: ${JSON.stringify(title)},
      isFullscreenable: ${fullscreenable !== false},
      isApplicationWindow: ${startScript !== undefined},
    });`;
  }

  /** Covers the frames of a session: the page's own, or that of a frame in another process. */
  async attach(session: DebuggingSession): Promise<void> {
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name !== binding) return;
      // The frame may be gone by now.
      this.#handle(session, executionContextId, JSON.parse(payload)).catch(() => undefined);
    });
    await Promise.all([
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name: binding, executionContextName: hostWorld }),
      session.send('Page.addScriptToEvaluateOnNewDocument', {
        worldName: hostWorld,
        source: this.#source,
      }),
    ]);
  }

  async #handle(session: DebuggingSession, contextId: number, request: FrameRequest) {
    if (request.type === 'openLink') this.#openLink(request.url);
    else if (request.type === 'closeWindow') this.#closeWindow();
    else if (request.type === 'edit') await this.#edit(request.command);
    else {
      const expression = `takeLabels(${JSON.stringify(this.#getLabels())})`;
      await session.send('Runtime.evaluate', { expression, contextId, silent: true });
    }
  }

  /** Runs the command in the focused frame, with the same events as its keyboard shortcut fires. */
  async #edit(command: EditCommand): Promise<void> {
    await this.#page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
  }
}
