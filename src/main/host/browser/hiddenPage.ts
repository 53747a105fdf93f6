import type { DebuggingPipe, DebuggingSession } from './debuggingPipe.ts';

/** Runs something in a blank page of a storage partition that no window shows. */
export async function withHiddenPage<Value>(
  pipe: DebuggingPipe,
  browserContextId: string | undefined,
  use: (session: DebuggingSession) => Promise<Value>,
): Promise<Value> {
  const { targetId } = await pipe.browser.send('Target.createTarget', {
    url: 'about:blank',
    hidden: true,
    browserContextId,
  });
  try {
    const { sessionId } = await pipe.browser.send('Target.attachToTarget', {
      targetId,
      flatten: true,
    });
    return await use(pipe.session(sessionId));
  } finally {
    await pipe.browser.send('Target.closeTarget', { targetId });
  }
}
