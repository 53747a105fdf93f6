import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { XWindow } from '../desktop/xWindow.ts';
import type { HostWindowOptions } from '../hostTypes.ts';
import { watchTitleBar } from './titleBar.ts';

/** Scripts of the host see a page's document in this world, but not the page's own scripts. */
const hostWorld = 'desktop host';

/** Gives the pages of a window what belongs to the window: its title, its title bar, its keys. */
export async function addPageScripts(
  session: DebuggingSession,
  xWindow: XWindow,
  { title, frame, fullscreenable }: HostWindowOptions,
): Promise<void> {
  const preparations: Promise<unknown>[] = [];
  const scripts = [
    `addEventListener('DOMContentLoaded', () => { document.title ||= ${JSON.stringify(title)}; });`,
  ];
  if (fullscreenable === false) {
    scripts.push(`addEventListener('keydown', (event) => {
      if (event.key === 'F11') event.preventDefault();
    }, true);`);
  }
  if (frame === false) {
    const name = 'postTitleBar';
    session.on('Runtime.bindingCalled', (call) => {
      if (call.name === name) xWindow.setTitleBar(call.payload && JSON.parse(call.payload));
    });
    preparations.push(
      session.send('Runtime.enable'),
      session.send('Runtime.addBinding', { name, executionContextName: hostWorld }),
    );
    scripts.push(`(${watchTitleBar})(${name});`);
  }
  preparations.push(
    session.send('Page.addScriptToEvaluateOnNewDocument', {
      worldName: hostWorld,
      source: `if (globalThis.top === globalThis) { ${scripts.join('\n')} }`,
    }),
  );
  await Promise.all(preparations);
}
