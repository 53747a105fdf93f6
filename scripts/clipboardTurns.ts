const waiting: (() => void)[] = [];
let isTaken = false;

/** Lets one browser test at a time have the clipboard, which all pages of the browser share. */
export const clipboardTurns = {
  async takeClipboard() {
    if (isTaken) await new Promise<void>((resolve) => waiting.push(resolve));
    isTaken = true;
  },
  returnClipboard() {
    const next = waiting.shift();
    if (next) next();
    else isTaken = false;
  },
};
