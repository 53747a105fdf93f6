import {
  Check20,
  Delete20,
  LeftBack20,
  Print20,
  RefreshNative20,
  RightEnter20,
  Stop20,
} from 'veldra-next/icons';
import { patchVeldraIcon } from './patchVeldraIcon.tsx';

export const Check20Icon = patchVeldraIcon(Check20);
export const Delete20Icon = patchVeldraIcon(Delete20);
export const LeftBack20Icon = patchVeldraIcon(LeftBack20);
export const Print20Icon = patchVeldraIcon(Print20);
export const RefreshNative20Icon = patchVeldraIcon(RefreshNative20);
export const RightEnter20Icon = patchVeldraIcon(RightEnter20);
export const Stop20Icon = patchVeldraIcon(Stop20);
