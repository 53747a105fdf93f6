import { CorVaneMenuDivider } from 'corvane-component';
import type { ReactElement, ReactNode } from 'react';

/** Joins the non-empty sections of a menu with dividers. */
export function composeMenuSections<Entry extends ReactNode>(
  ...sections: (readonly Entry[])[]
): (Entry | ReactElement)[] {
  const filled = sections.filter((section) => section.length > 0);
  return filled.flatMap<Entry | ReactElement>((section, position) => {
    const key = `divider-${position}`;
    return position < filled.length - 1 ? [...section, <CorVaneMenuDivider key={key} />] : section;
  });
}
