import { basename } from 'node:path';

type OpenFile = (filePath: string) => void;

/** Opens files by their extension; a file that nobody can open yet waits for somebody who can. */
export interface OpenFileHandler {
  /** Takes an extension, such as ".eml", and at once the files of it that wait. */
  register(extension: string, open: OpenFile): void;
  unregister(extension: string): void;
  has(extension: string): boolean;
  openFile(filePath: string): void;
}

export function createOpenFileHandler(): OpenFileHandler {
  const handlers = new Map<string, OpenFile>();
  let waiting: string[] = [];

  return {
    register(extension, open) {
      handlers.set(extension, open);
      const ready = waiting.filter((filePath) => extensionOf(filePath) === extension);
      waiting = waiting.filter((filePath) => extensionOf(filePath) !== extension);
      for (const filePath of ready) open(filePath);
    },
    unregister: (extension) => void handlers.delete(extension),
    has: (extension) => handlers.has(extension),
    openFile(filePath) {
      const open = handlers.get(extensionOf(filePath));
      if (open) open(filePath);
      else waiting.push(filePath);
    },
  };
}

/** From the last dot on, also where the name is nothing but an extension. */
function extensionOf(filePath: string): string {
  return /\.[^.]*$/.exec(basename(filePath))?.[0] ?? '';
}
