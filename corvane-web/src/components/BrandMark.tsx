import { useId } from 'react';

/** The application's sign: a letter on its way. */
export function BrandMark({ size }: { size: number }) {
  const gradient = useId();
  return (
    <svg width={size} height={size} viewBox="0 0 48 48" aria-hidden="true">
      <defs>
        <linearGradient id={gradient} x1="0" y1="0" x2="1" y2="1">
          <stop offset="0" stopColor="#5B7BF0" />
          <stop offset="1" stopColor="#2F48B0" />
        </linearGradient>
      </defs>
      <rect width="48" height="48" rx="12" fill={`url(#${gradient})`} />
      <path d="M11 16.5 38 11 31.5 37 23 28.5z" fill="#fff" />
      <path d="M38 11 23 28.5 21.5 36 26 31.5z" fill="#C9D5FF" />
    </svg>
  );
}
