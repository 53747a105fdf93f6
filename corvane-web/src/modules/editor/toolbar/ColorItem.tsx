import { HighlightLOutlinedIcon, TextColorLOutlinedIcon } from 'corvane-component';
import { setTextColor } from 'roosterjs-content-model-api';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import { MIXED_VALUE, normalizeColor } from '../popovers/formatValues.ts';
import { MenuColorPicker } from '../popovers/MenuColorPicker.tsx';
import { PopoverShell } from '../popovers/PopoverShell.tsx';
import { PanelButton, PanelList } from '../popovers/panelStyles.ts';
import { setHighlight } from './editingCommands.ts';
import { ItemAnchor, useItemPopover } from './itemParts.tsx';
import { ToolbarButton } from './ToolbarButton.tsx';

const kinds = {
  textColor: { Icon: TextColorLOutlinedIcon, setColor: setTextColor, stateKey: 'textColor' },
  bgColor: {
    Icon: HighlightLOutlinedIcon,
    setColor: setHighlight,
    stateKey: 'backgroundColor',
  },
} as const;

const ColorBar = styled.span`
  width: 16px;
  height: 3px;
  border-radius: 2px;
  box-shadow: inset 0 0 0 1px ${({ theme }) => theme.colorOverlayPress};
`;

export function ColorItem({ kind }: { kind: keyof typeof kinds }) {
  const { t } = useTranslation();
  const { Icon, setColor, stateKey } = kinds[kind];
  const state = useEditorUi().view.format[stateKey];
  const popover = useItemPopover(kind);
  const color = normalizeColor(state === MIXED_VALUE ? undefined : state);
  const choose = (value: string | null) => popover.choose((editor) => setColor(editor, value));

  return (
    <PopoverShell
      {...popover.shell}
      content={
        <PanelList>
          <PanelButton onClick={() => choose(null)}>
            {t(`editor.rooster.${kind}.reset`)}
          </PanelButton>
          <MenuColorPicker value={color} onChange={choose} />
        </PanelList>
      }
    >
      <ItemAnchor>
        <ToolbarButton
          title={t(`editor.rooster.toolbar.${kind}Button`)}
          style={{ flexDirection: 'column', gap: 1 }}
          {...popover.trigger}
        >
          <Icon size={15} />
          <ColorBar style={{ background: color }} />
        </ToolbarButton>
      </ItemAnchor>
    </PopoverShell>
  );
}
