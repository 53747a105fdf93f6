import { LockedIcon } from '../../icons/index.ts';

/** Marks what is encrypted from end to end. */
export const EndToEndEncryptionIcon = ({ size, color }: { size?: number; color?: string }) => (
  <LockedIcon size={size} style={{ color }} />
);
