// Real pointer input and device settings for tests in Chromium.
import { onTestFinished, vi } from 'vitest';
import { cdp } from 'vitest/browser';

export interface ScreenPoint {
  x: number;
  y: number;
}

/** A point inside an element, given as shares of its width and height. */
export function pointIn(
  element: Element | null | undefined,
  across = 0.5,
  down = 0.5,
): ScreenPoint {
  if (!element) throw new Error('There is no such element.');
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: left + width * across, y: top + height * down };
}

/** The test runs in a frame that the runner may have scaled. */
function toRunnerPage({ x, y }: ScreenPoint): ScreenPoint {
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  const scale = frame.width / innerWidth;
  return { x: frame.left + x * scale, y: frame.top + y * scale };
}

/** With the button `none`, a move is one without a pressed button. */
type MouseOptions = {
  button?: 'left' | 'right' | 'none';
  clickCount?: number;
  held?: 'Control' | 'Shift';
};
const modifierBits = { Control: 2, Shift: 8 };
const sendMouse =
  (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased') =>
  (point: ScreenPoint, { button = 'left', clickCount = 1, held }: MouseOptions = {}) =>
    cdp().send('Input.dispatchMouseEvent', {
      type,
      button,
      clickCount,
      ...toRunnerPage(point),
      modifiers: held ? modifierBits[held] : 0,
    });

export const mouse = {
  down: sendMouse('mousePressed'),
  move: sendMouse('mouseMoved'),
  up: sendMouse('mouseReleased'),
  async click(point: ScreenPoint, options?: MouseOptions) {
    await mouse.down(point, options);
    await mouse.up(point, options);
  },
  async doubleClick(point: ScreenPoint) {
    await mouse.click(point);
    await mouse.click(point, { clickCount: 2 });
  },
  /** Presses at `from` and moves along the path. Returns a function that releases the button. */
  async hold(from: ScreenPoint, ...path: ScreenPoint[]) {
    await mouse.down(from);
    for (const point of path) await mouse.move(point);
    return () => mouse.up(path.at(-1) ?? from);
  },
  async drag(from: ScreenPoint, ...path: ScreenPoint[]) {
    await (await mouse.hold(from, ...path))();
  },
};

/** What the browser drags, in its own form. */
interface DragData {
  items: { mimeType: string; data: string }[];
  dragOperationsMask: number;
}
type DragEventSender = (
  type: 'dragEnter' | 'dragOver' | 'drop',
  point: ScreenPoint,
) => Promise<unknown>;

/** Begins to drag what is draggable at `from`. Resolves to undefined if the browser doesn't drag it. */
export async function startDrag(from: ScreenPoint) {
  let isStarted = false;
  const onStart = (event: Event) => {
    isStarted = !event.defaultPrevented;
  };
  const intercepted = Promise.withResolvers<DragEventSender>();
  const onIntercept = ({ data }: { data: DragData }) =>
    intercepted.resolve((type, point) =>
      cdp().send('Input.dispatchDragEvent', { type, data, ...toRunnerPage(point) }),
    );
  cdp().on('Input.dragIntercepted', onIntercept);
  // The browser would otherwise wait for the system's own drag.
  await cdp().send('Input.setInterceptDrags', { enabled: true });
  window.addEventListener('dragstart', onStart, { once: true });
  const release = await mouse.hold(from, { x: from.x + 8, y: from.y + 8 });
  window.removeEventListener('dragstart', onStart);
  const send = isStarted ? await intercepted.promise : undefined;
  cdp().off('Input.dragIntercepted', onIntercept);
  await cdp().send('Input.setInterceptDrags', { enabled: false });
  if (!send) {
    await release();
    return undefined;
  }
  await send('dragEnter', from);
  return {
    async drop(point: ScreenPoint) {
      await send('dragOver', point);
      await send('drop', point);
      await mouse.up(point);
    },
  };
}

const sendTouch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: ScreenPoint[]) =>
  cdp().send('Input.dispatchTouchEvent', { type, touchPoints: points.map(toRunnerPage) });

export const finger = {
  down: (point: ScreenPoint) => sendTouch('touchStart', point),
  move: (point: ScreenPoint) => sendTouch('touchMove', point),
  up: () => sendTouch('touchEnd'),
};

/** Sets the device's time zone and stops its clock at a local time, until the test ends. */
export async function setDeviceClock(timezoneId: string, localTime: string) {
  await cdp().send('Emulation.setTimezoneOverride', { timezoneId });
  vi.setSystemTime(new Date(localTime));
  onTestFinished(async () => {
    vi.useRealTimers();
    await cdp().send('Emulation.setTimezoneOverride', { timezoneId: '' });
  });
}

/** Renders no more frames, as on a busy machine. Returns how to catch up with them. */
export function holdFrames(): () => void {
  const frames = new Map<number, FrameRequestCallback>();
  let nextId = -1;
  const request = vi.spyOn(window, 'requestAnimationFrame').mockImplementation((callback) => {
    frames.set(nextId, callback);
    return nextId--;
  });
  const cancel = vi.spyOn(window, 'cancelAnimationFrame').mockImplementation((id) => {
    frames.delete(id);
  });
  function restore() {
    request.mockRestore();
    cancel.mockRestore();
  }
  onTestFinished(restore);
  return () => {
    // One can request the next.
    for (let count = 0; count < 10; count++) {
      const callbacks = [...frames.values()];
      frames.clear();
      for (const callback of callbacks) callback(performance.now());
    }
    restore();
  };
}
