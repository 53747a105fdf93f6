import type { SVGProps } from 'react';

/** The svg element of every icon; a picture without a name of its own is hidden from readers. */
export function IconSvg(props: SVGProps<SVGSVGElement>) {
  return <svg aria-hidden={!props['aria-label']} {...props} />;
}
