import type { SVGProps } from 'react';
import { IconSvg } from 'veldra-next/icons';
import { patchPallIcon } from './patchPallIcon.tsx';

/** The messaging product's assistant. */
export function PallwickAILOutlined(props: SVGProps<SVGSVGElement>) {
  return (
    <IconSvg
      width="1em"
      height="1em"
      fill="none"
      viewBox="0 0 24 24"
      xmlns="http://www.w3.org/2000/svg"
      xmlnsXlink="http://www.w3.org/1999/xlink"
      version="1.1"
      {...props}
    >
      <path
        d="M18.52 12.1L13.69 10.31l-1.78-4.84a1.49 1.49 0 0 0-2.8 0L7.31 10.31l-4.84 1.78a1.49 1.49 0 0 0 0 2.8L7.31 16.69l1.78 4.84a1.49 1.49 0 0 0 2.81 0L13.69 16.69l4.84-1.78a1.49 1.49 0 0 0 0-2.81ZM12.84 15.4a0.75 0.75 0 0 0-0.44 0.44L10.5 20.99 8.6 15.84A0.75 0.75 0 0 0 8.16 15.4L3.01 13.5 8.16 11.6A0.75 0.75 0 0 0 8.6 11.16L10.5 6.01 12.4 11.16a0.75 0.75 0 0 0 0.44 0.44L17.99 13.5ZM13.5 3.75a0.75 0.75 0 0 1 0.75-0.75h1.5V1.5a0.75 0.75 0 0 1 1.5 0V3h1.5a0.75 0.75 0 0 1 0 1.5H17.25V6a0.75 0.75 0 0 1-1.5 0V4.5H14.25A0.75 0.75 0 0 1 13.5 3.75ZM23.25 8.25a0.75 0.75 0 0 1-0.75 0.75h-0.75v0.75a0.75 0.75 0 0 1-1.5 0V9h-0.75a0.75 0.75 0 0 1 0-1.5h0.75V6.75a0.75 0.75 0 0 1 1.5 0v0.75h0.75A0.75 0.75 0 0 1 23.25 8.25Z"
        fill="currentColor"
        fillRule="evenodd"
        fillOpacity={1}
      />
    </IconSvg>
  );
}

export const PallwickAILOutlinedIcon = patchPallIcon(PallwickAILOutlined);
