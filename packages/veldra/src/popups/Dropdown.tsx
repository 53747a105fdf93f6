import type { ActionType } from '@rc-component/trigger';
import { Trigger, type TriggerProps } from './Trigger.tsx';

export interface DropdownProps extends Omit<TriggerProps, 'action'> {
  trigger?: ActionType;
}

/** An overlay that opens from its trigger element. */
export function Dropdown({ trigger = 'hover', role = '', ...props }: DropdownProps) {
  return <Trigger {...props} action={[trigger]} role={role} />;
}
