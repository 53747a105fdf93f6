type Listeners = Record<string, (event: Event) => void>;

/** Where clicks are captured, and the listeners that do so, by event. */
export interface ClickCapture {
  target: EventTarget;
  registeredListeners: Listeners;
}

const longestTapMs = 500;
const farthestTapSquared = 36;

/** Calls the handler for each press of a mouse button and each tap, before the page handles them. */
export function startListen(
  capture: ClickCapture,
  handler: (event: MouseEvent | TouchEvent) => void,
): void {
  stopListen(capture);
  let start: { time: number; x: number; y: number } | undefined;

  const listeners: Listeners = {
    mousedown(event) {
      // A tap is followed by mouse events that the browser makes up.
      const { sourceCapabilities } = event as {
        sourceCapabilities?: { firesTouchEvents: boolean };
      };
      if (!sourceCapabilities?.firesTouchEvents) handler(event as MouseEvent);
    },
    touchstart(event) {
      const { touches, changedTouches } = event as TouchEvent;
      const [touch] = changedTouches;
      if (touch && touches.length === 1 && changedTouches.length === 1)
        start = { time: Date.now(), x: touch.pageX, y: touch.pageY };
    },
    touchend(event) {
      const { changedTouches } = event as TouchEvent;
      const [touch] = changedTouches;
      if (!start || !touch || changedTouches.length !== 1) return;
      const dx = Math.trunc(start.x - touch.pageX);
      const dy = Math.trunc(start.y - touch.pageY);
      const isTap =
        Date.now() - start.time < longestTapMs && dx * dx + dy * dy < farthestTapSquared;
      start = undefined;
      if (isTap) handler(event as TouchEvent);
    },
  };
  for (const [name, listener] of Object.entries(listeners)) {
    capture.target.addEventListener(name, listener, { capture: true, passive: true });
  }
  capture.registeredListeners = listeners;
}

export function stopListen(capture: ClickCapture): void {
  for (const [name, listener] of Object.entries(capture.registeredListeners)) {
    capture.target.removeEventListener(name, listener, true);
  }
  capture.registeredListeners = {};
}
