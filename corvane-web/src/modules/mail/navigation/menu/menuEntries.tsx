/*
 * Turns commands and submenus into keyed menu elements. A command that doesn't apply becomes
 * undefined, and `present` removes such gaps, so callers can list entries conditionally.
 */
import { CorVaneMenuItem, CorVaneSubMenu } from 'corvane-component';
import type { ReactElement, ReactNode } from 'react';
import type { MenuAction } from '../../commands/menuAction.ts';

/** Undefined when the command doesn't apply. */
export function commandEntry(key: string, command: MenuAction | undefined, danger?: boolean) {
  if (!command?.action) return undefined;
  const { title, action } = command;
  return <CorVaneMenuItem key={key} title={title} danger={danger} onClick={() => void action()} />;
}

export const subMenuEntry = (key: string, title: string, content: ReactNode) => (
  <CorVaneSubMenu key={key} title={title}>
    {content}
  </CorVaneSubMenu>
);

export const pickerEntry = (key: string, title: string, content: ReactNode) => (
  <CorVaneSubMenu key={key} title={title}>
    {content}
  </CorVaneSubMenu>
);

/**
 * `flatMap` unwraps the empty array, so `present(a, undefined, false, b)` gives `[a, b]`.
 */
export const present = (...entries: (ReactElement | false | undefined)[]) =>
  entries.flatMap((entry) => entry || []);

export interface ItemEntries {
  /** Groups of entries; dividers go between them. */
  sections: ReactElement[][];
  destructive: ReactElement[];
  /**
   * Rendered beside the menu rather than in it, so it survives closing.
   */
  holders: ReactNode;
}
