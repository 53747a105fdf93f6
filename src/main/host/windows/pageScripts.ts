import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { XWindow } from '../desktop/xWindow.ts';
import type { HostWindowOptions } from '../hostTypes.ts';
import { hostWorld } from './frameScripts.ts';
import { watchTitleBar } from './titleBar.ts';

/** Returns the pages of a window what belongs to the window: its title and its title bar. */
export async function addPageScripts(
  session: DebuggingSession,
  xWindow: XWindow,
  { title, frame }: HostWindowOptions,
): Promise<void> {
  const preparations: Promise<unknown>[] = [];
  const scripts = [
    `addEventListener('DOMContentLoaded', () => { document.title ||= ${JSON.stringify(title)}; });`,
  ];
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
