/**
 * Adds to the report which letters were typed while which element had the focus, and which ones reached a
 * text. A letter that is lost shows where it went.
 */
export function traceLetters(
  user: { report: string[]; note(text: string): void },
  signal: AbortSignal,
): void {
  function createTrace(kind: string) {
    let latestPlace = '';
    let line = Number.NEGATIVE_INFINITY;
    return (letter: string | null) => {
      if (!letter) return;
      const { activeElement } = document;
      const place = activeElement?.ariaLabel ?? activeElement?.id ?? '';
      // The two lines go on side by side until something else happens.
      if (place === latestPlace && user.report.length - line <= 2) {
        user.report[line] += letter;
        return;
      }
      latestPlace = place;
      line = user.report.length;
      user.note(`    ${kind} ${place || activeElement?.tagName}: ${letter}`);
    };
  }
  const traceKey = createTrace('keys in');
  const traceInput = createTrace('text in');
  const onKey = ({ key }: KeyboardEvent) => traceKey(key.length === 1 ? key : null);
  const onInput = (event: Event) => event instanceof InputEvent && traceInput(event.data);
  globalThis.addEventListener('keydown', onKey, { capture: true, signal });
  globalThis.addEventListener('input', onInput, { capture: true, signal });
}
