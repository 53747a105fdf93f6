import type { HostMenuItem } from '../host/index.ts';

/** Joins the sections that have items, with a separator between each two. */
export function composeMenuSections(...sections: (readonly HostMenuItem[])[]): HostMenuItem[] {
  return sections
    .filter((section) => section.length > 0)
    .flatMap((section, index) => (index === 0 ? section : [{ type: 'separator' }, ...section]));
}
