import { MailItemType } from 'corvane-interface';
import type { DragEvent } from 'react';
import { useTheme } from 'styled-components';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useMailDragDataAccessor } from '../../shared/dragData.ts';
import { countSelection } from '../selection/useMailListSelection.ts';
import { type CommandScope, getListTarget } from './listTarget.ts';

/** Returns the handler that starts dragging a row, or all ticked rows if it is one of them. */
export function useRowDrag(scope: CommandScope, total: number | undefined) {
  const { t } = useTranslation();
  const theme = useTheme();
  const sdk = useCoreSDK();
  const accessor = useMailDragDataAccessor();

  return (id: string, { dataTransfer }: DragEvent) => {
    const { target, trait } = getListTarget(scope, id);
    accessor.setDragSourceData({ sdk, actionTarget: target, trait });
    dataTransfer.setData(accessor.key, id);
    dataTransfer.effectAllowed = 'copyMove';

    // A picture of the whole row would hide the folders that it is dragged over.
    const count = target.queryParams ? countSelection(scope.selection, total) : target.ids.length;
    const kind = target.type === MailItemType.mail ? 'mails' : 'sessions';
    const label = document.body.appendChild(document.createElement('div'));
    label.textContent =
      count === undefined
        ? t('mail.list.select.count.unknown')
        : t(`mail.list.drag.${kind}`, { count });
    label.style.cssText = `position: fixed; top: -100px; padding: 4px 12px; border-radius: 6px;
      color: white; background: ${theme.colorPrimary}; font-size: 13px`;
    dataTransfer.setDragImage(label, -12, -8);
    requestAnimationFrame(() => label.remove());
  };
}
