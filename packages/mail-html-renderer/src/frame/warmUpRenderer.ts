/*
 * Sends a one-link body through the same path as a real mail, inside a temporary element on the
 * page, and takes it down again within the same call.
 */
import type { BodySourceOptions } from '../prepare/prepareBody.ts';
import { zoomingLayout } from './bodyLayout.ts';
import { acquireFrame, releaseFrame } from './framePool.ts';
import { showBody } from './showBody.ts';

/** Creates the frame and the sanitiser that the first mail will use. */
export function warmUpRenderer(options: BodySourceOptions): void {
  const host = document.body.appendChild(document.createElement('div'));
  const frame = acquireFrame(host, options);
  if (frame) {
    const stopShowing = showBody(frame, {
      ...options,
      html: '<p><a href="https://example.com">.</a></p>',
      autoDarkMode: false,
      layout: zoomingLayout,
      isSelectionLocked: () => false,
      onRendered: () => undefined,
      onHeightChange: () => undefined,
    });
    // Stopping comes before the release because it still removes listeners from the frame's
    // document.
    stopShowing();
    releaseFrame(frame);
  }
  host.remove();
}
