import type { AriaAttributes } from 'react';

/** A ref for an element around antd's list of options, to which antd itself gives no name. */
export function labelListbox(naming: Pick<AriaAttributes, 'aria-label' | 'aria-labelledby'>) {
  return (popup: HTMLElement | null) => {
    for (const attribute of ['aria-label', 'aria-labelledby'] as const) {
      const value = naming[attribute];
      if (value) popup?.querySelector('[role="listbox"]')?.setAttribute(attribute, value);
    }
  };
}
