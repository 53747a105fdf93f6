import type { ReactNode } from 'react';
import { styled } from 'styled-components';

const Canvas = styled.svg`
  --ground: ${({ theme }) => theme.colorBackgroundTagPrimary};
  --sheet: ${({ theme }) => theme.colorBackgroundElevated};
  --line: ${({ theme }) => theme.colorBorderPrimary};
  --accent: ${({ theme }) => theme.colorPrimary};
  --warning: ${({ theme }) => theme.colorWarning};
  flex: none;
`;

const Picture = ({ children }: { children: ReactNode }) => (
  <Canvas
    aria-hidden
    width="160"
    height="160"
    viewBox="0 0 160 160"
    fill="none"
    stroke="var(--line)"
    strokeWidth="2"
    strokeLinecap="round"
    strokeLinejoin="round"
  >
    <circle cx="80" cy="84" r="60" fill="var(--ground)" stroke="none" />
    {children}
  </Canvas>
);

/** An open envelope without a letter. */
export const NoContentPicture = () => (
  <Picture>
    <path d="M38 72 80 40l42 32v44a6 6 0 0 1-6 6H44a6 6 0 0 1-6-6z" fill="var(--line)" />
    <path d="M50 60h60v34L80 108 50 94z" fill="var(--sheet)" stroke="none" />
    <path d="m38 72 42 28 42-28v44a6 6 0 0 1-6 6H44a6 6 0 0 1-6-6z" fill="var(--sheet)" />
    <path d="m40 120 29-27m51 27L91 93" />
    <path d="M126 34v10m-5-5h10M32 46v6m-3-3h6" stroke="var(--accent)" />
  </Picture>
);

/** A sheet that could not be shown. */
export const ExceptionPicture = () => (
  <Picture>
    <path
      d="M50 40h44l18 18v60a6 6 0 0 1-6 6H50a6 6 0 0 1-6-6V46a6 6 0 0 1 6-6z"
      fill="var(--sheet)"
    />
    <path d="M94 40v12a6 6 0 0 0 6 6h12M58 62h22M58 76h40M58 90h24" />
    <path
      d="m108 88 20 34a4 4 0 0 1-3.400 6H84.400a4 4 0 0 1-3.400-6l20-34a4 4 0 0 1 7 0z"
      fill="var(--warning)"
      stroke="var(--ground)"
      strokeWidth="4"
    />
    <path d="M104.500 100v12m0 7v.01" stroke="#fff" strokeWidth="4" />
  </Picture>
);
