/*
 * Shows the switch of one rule and, while the list asks for them, the arrows that move it. The
 * cell holds no order of its own: it works out from `index` and `count` which moves stay inside
 * the list, and reports the chosen direction to `onMove`.
 */
import { CorVaneTooltip, DownArrowIcon, IconButton, UpArrowIcon } from 'corvane-component';
import type { RuleMoveDirection } from 'corvane-request-routes';
import { useRef } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { SettingsInline, SettingsSavingSwitch } from '../../frame/index.ts';

/**
 * The minimum width keeps the room for the arrows while they are hidden, and the negative margins
 * keep two stacked buttons from making the row taller.
 */
const MoveButtons = styled.div`
  display: grid;
  min-width: 22px;
  margin-block: -10px;
`;

const moves = [
  { direction: 'UP', step: -1, titleKey: 'misctext.moveup', Icon: UpArrowIcon },
  { direction: 'DOWN', step: 1, titleKey: 'misctext.movedown', Icon: DownArrowIcon },
] as const;

export function RuleStatusCell({
  name,
  enabled,
  index,
  count,
  showsMoves,
  onSwitch,
  onMove,
}: {
  name: string;
  enabled: boolean;
  index: number;
  count: number;
  showsMoves: boolean;
  onSwitch: (enabled: boolean) => Promise<unknown>;
  onMove: (direction: RuleMoveDirection) => unknown;
}) {
  const { t } = useTranslation();
  const cell = useRef<HTMLDivElement>(null);
  // Whether a rule could stand at this place: with 3 rules, places 0 to 2 exist, so -1 and 3 do
  // not.
  const isPlace = (place: number) => place >= 0 && place < count;

  // Looks two steps ahead, to where the same arrow would lead after this move. At index 1 of 3,
  // moving up gives 1 - 2 = -1, so focus goes to the cell's first button before `onMove` is
  // called; at index 2 it gives 0, and focus stays on the arrow.
  function move({ direction, step }: (typeof moves)[number]) {
    // The button disappears at the end of the list, and the focus would with it.
    if (!isPlace(index + 2 * step)) cell.current?.querySelector('button')?.focus();
    onMove(direction);
  }

  return (
    <SettingsInline ref={cell} style={{ flexWrap: 'nowrap' }}>
      <SettingsSavingSwitch
        size="small"
        aria-label={t('setting.rules.switch', { name })}
        checked={enabled}
        onSave={onSwitch}
      />
      <MoveButtons>
        {moves
          .filter(({ step }) => showsMoves && isPlace(index + step))
          .map((entry) => (
            <CorVaneTooltip key={entry.direction} title={t(entry.titleKey)} placement="right">
              <IconButton
                hasTooltip
                size={22}
                title={t(entry.titleKey)}
                icon={<entry.Icon size={12} />}
                onClick={() => move(entry)}
              />
            </CorVaneTooltip>
          ))}
      </MoveButtons>
    </SettingsInline>
  );
}
