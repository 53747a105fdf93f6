/*
 * Shows a button that adds or removes a favourite, with a tooltip that names the action or says
 * why it isn't available.
 */
import { AddFavIcon, CorVaneTooltip, RemoveFavIcon } from 'corvane-component';
import { type MouseEvent, useState } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type AutoLogTarget, autoLogTarget } from '#web/service/tracking/index.ts';
import { RowButton } from '../rows/rowParts.ts';

export interface FavButtonProps {
  isFaved: boolean;
  onClick: (event: MouseEvent) => void;
  /** Disables the button, and says why. */
  disabledTooltip?: string;
  autoLog?: AutoLogTarget;
}

export function FavButton({ isFaved, onClick, disabledTooltip, autoLog }: FavButtonProps) {
  const { t } = useTranslation();
  const [isTooltipOpen, setIsTooltipOpen] = useState(false);
  // The button gets `aria-disabled` and not `disabled`, so that it can still be hovered for the
  // reason. That attribute doesn't block clicks, so `handleClick` has to.
  const isDisabled = disabledTooltip !== undefined;
  const title =
    disabledTooltip ??
    t(isFaved ? 'mail.navigate.remove.favorite.v2' : 'mail.navigate.add.favorite.v2');
  const Icon = isFaved ? RemoveFavIcon : AddFavIcon;

  function handleClick(event: MouseEvent) {
    if (isDisabled) return;
    onClick(event);
    // Hides the tooltip after a click, as its text would flip to the opposite action under the
    // pointer. This is why the tooltip is controlled while the button is enabled; a disabled one
    // manages itself.
    setIsTooltipOpen(false);
  }

  return (
    <CorVaneTooltip
      title={title}
      mouseEnterDelay={0.4}
      {...(!isDisabled && { open: isTooltipOpen, onOpenChange: setIsTooltipOpen })}
    >
      <RowButton
        tabIndex={-1}
        aria-label={title}
        aria-disabled={isDisabled || undefined}
        onClick={handleClick}
        {...(autoLog && !isDisabled && autoLogTarget(autoLog))}
      >
        <Icon size={16} aria-hidden />
      </RowButton>
    </CorVaneTooltip>
  );
}
