import type { DebuggingSession } from '../browser/debuggingPipe.ts';
import type { XWindow } from '../desktop/xWindow.ts';
import type { HostWindowOptions } from '../hostTypes.ts';
import { hostWorld } from './frameScripts.ts';
import { watchTitleBar } from './titleBar.ts';

const scriptBinding = 'postMissingScript';

/**
 * Returns the pages of a window what belongs to the window: its title and its title bar. Reports a
 * script of a page's own document that does not load, or that imports one that doesn't.
 */
export async function addPageScripts(
  session: DebuggingSession,
  xWindow: XWindow,
  { title, frame }: HostWindowOptions,
  reportMissingScript: (url: string) => void,
): Promise<void> {
  session.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name === scriptBinding) reportMissingScript(payload);
  });
  const preparations: Promise<unknown>[] = [
    session.send('Runtime.enable'),
    session.send('Runtime.addBinding', { name: scriptBinding, executionContextName: hostWorld }),
  ];
  const scripts = [
    `addEventListener('DOMContentLoaded', () => { document.title ||= ${JSON.stringify(title)}; });`,
    // What a page loads later is no module, or reports its failure itself.
    `const missing = new AbortController();
    addEventListener('error', ({ target }) => {
      if (target.localName !== 'script' || target.type !== 'module') return;
      missing.abort();
      ${scriptBinding}(target.src);
    }, { capture: true, signal: missing.signal });`,
  ];
  if (frame === false) {
    const name = 'postTitleBar';
    session.on('Runtime.bindingCalled', (call) => {
      if (call.name === name) xWindow.setTitleBar(call.payload && JSON.parse(call.payload));
    });
    preparations.push(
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
