import { createKitIcon } from '../../icons/createSvgIcon.tsx';

const ring =
  'M512 64a448 448 0 1 0 0 896a448 448 0 1 0 0-896zM512 128a384 384 0 1 1 0 768a384 384 0 1 1 0-768z';
const plus =
  'M480 320a32 32 0 0 1 64 0v160h160a32 32 0 0 1 0 64H544v160a32 32 0 0 1-64 0V544H320a32 32 0 0 1 0-64h160z';

/** A plus sign in a circle. */
export const AddCircleIcon = createKitIcon('add-circle-icon', [ring + plus]);
