import { markBodyAsShown } from 'corvane-utils/dom';
import { createContext } from 'react';

/** The bodies of a pane. They count as shown from the moment when the pane opens. */
export interface PaneBodies {
  /** Returns a function for when the body is gone. */
  add: (html: string) => () => void;
  open: () => void;
}

export function createPaneBodies(): PaneBodies {
  const bodies = new Map<string, { users: number; unmark?: () => void }>();
  let isOpen = false;
  return {
    add(html) {
      const body = bodies.get(html) ?? {
        users: 0,
        unmark: isOpen ? markBodyAsShown(html) : undefined,
      };
      bodies.set(html, body);
      body.users += 1;
      return () => {
        body.users -= 1;
        if (body.users > 0) return;
        bodies.delete(html);
        body.unmark?.();
      };
    },
    open() {
      isOpen = true;
      for (const [html, body] of bodies) body.unmark ??= markBodyAsShown(html);
    },
  };
}

/** Everywhere else than in a pane, a body counts as shown at once. */
export const PaneBodiesContext = createContext<Pick<PaneBodies, 'add'>>({ add: markBodyAsShown });
