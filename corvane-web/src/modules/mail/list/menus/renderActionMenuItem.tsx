import { CorVaneMenuItem, CorVaneTooltip } from 'corvane-component';
import type { MenuAction } from '../../commands/index.ts';

/** A command as a menu entry. One that the organisation denies is disabled and says why. */
export function renderActionMenuItem(command: MenuAction, disabled = false) {
  const { title, action, disabledTooltip } = command;
  const isDisabled = disabled || Boolean(disabledTooltip);
  return (
    <CorVaneMenuItem key={title} disabled={isDisabled} onClick={() => isDisabled || action?.({})}>
      <CorVaneTooltip title={disabledTooltip} placement="right">
        <div>{title}</div>
      </CorVaneTooltip>
    </CorVaneMenuItem>
  );
}
