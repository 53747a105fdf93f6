import type { JSHandle, Page } from 'playwright-core';

/**
 * A file of the disk as the page gets it from a user. One made in the page would be copied by its
 * thread: 0.5 s for 100 MB.
 */
export async function chooseFile(page: Page, path: string): Promise<JSHandle<File>> {
  const session = await page.context().newCDPSession(page);
  const { result } = await session.send('Runtime.evaluate', {
    expression:
      'globalThis.benchInput = Object.assign(document.createElement("input"), { type: "file" })',
  });
  await session.send('DOM.setFileInputFiles', {
    files: [path],
    ...(result.objectId && { objectId: result.objectId }),
  });
  await session.detach();
  return page.evaluateHandle((): File => Reflect.get(globalThis, 'benchInput').files[0]);
}
