import {
  AliganCenterLOutlinedIcon,
  AliganLeftLOutlinedIcon,
  AliganRightLOutlinedIcon,
  AlignJustifyLOutlinedIcon,
  LineHeightLOutlinedIcon,
} from 'corvane-component';
import { setAlignment, setSpacing } from 'roosterjs-content-model-api';
import { BulletListType, NumberingListType } from 'roosterjs-content-model-dom';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import {
  BulletStylePopover,
  LineHeightPopover,
  NumberingStylePopover,
  OptionListPopover,
} from '../popovers/optionPopovers.tsx';
import { CommandItem } from './commandItems.tsx';
import { applyListStyle } from './editingCommands.ts';
import { ArrowButton, ItemAnchor, iconSize, useItemPopover, useRunCommand } from './itemParts.tsx';
import { ToolbarButton } from './ToolbarButton.tsx';

const bulletStyles = [
  { value: BulletListType.Disc, symbol: '●' },
  { value: BulletListType.Circle, symbol: '○' },
  { value: BulletListType.Square, symbol: '■' },
  { value: BulletListType.Dash, symbol: '–' },
  { value: BulletListType.ShortArrow, symbol: '➢' },
  { value: BulletListType.LongArrow, symbol: '➔' },
];

/** The same five styles that Tab rotates through. */
const numberingStyles = [
  { value: NumberingListType.Decimal, preview: '1.', labelKey: 'editor.rooster.list.decimal' },
  {
    value: NumberingListType.LowerAlpha,
    preview: 'a.',
    labelKey: 'editor.rooster.list.lowerAlpha',
  },
  {
    value: NumberingListType.LowerRoman,
    preview: 'i.',
    labelKey: 'editor.rooster.list.lowerRoman',
  },
  {
    value: NumberingListType.UpperAlpha,
    preview: 'A.',
    labelKey: 'editor.rooster.list.upperAlpha',
  },
  {
    value: NumberingListType.UpperRoman,
    preview: 'I.',
    labelKey: 'editor.rooster.list.upperRoman',
  },
] as const;

const lineHeights = ['1', '1.15', '1.5', '1.75', '2', '2.5', '3'];

const alignmentIcons = {
  left: AliganLeftLOutlinedIcon,
  center: AliganCenterLOutlinedIcon,
  right: AliganRightLOutlinedIcon,
  justify: AlignJustifyLOutlinedIcon,
};
const alignments = ['left', 'center', 'right', 'justify'] as const;

export function BulletItem() {
  const { t } = useTranslation();
  const popover = useItemPopover('bulletStyle');
  const title = t('editor.rooster.toolbar.bulletStyle');
  return (
    <BulletStylePopover
      {...popover.shell}
      title={title}
      options={bulletStyles}
      onSelect={(style) => popover.choose((editor) => applyListStyle(editor, 'UL', style))}
    >
      <ItemAnchor>
        <CommandItem itemKey="bullet" />
        <ArrowButton title={title} {...popover.trigger} />
      </ItemAnchor>
    </BulletStylePopover>
  );
}

export function NumberingItem() {
  const { t } = useTranslation();
  const popover = useItemPopover('numberingStyle');
  const title = t('editor.rooster.toolbar.numberingStyle');
  return (
    <NumberingStylePopover
      {...popover.shell}
      title={title}
      options={numberingStyles.map((style) => ({ ...style, ariaLabel: t(style.labelKey) }))}
      onSelect={(style) => popover.choose((editor) => applyListStyle(editor, 'OL', style))}
    >
      <ItemAnchor>
        <CommandItem itemKey="numbering" />
        <ArrowButton title={title} {...popover.trigger} />
      </ItemAnchor>
    </NumberingStylePopover>
  );
}

export function LineHeightItem() {
  const { t } = useTranslation();
  const popover = useItemPopover('lineHeight');
  return (
    <LineHeightPopover
      {...popover.shell}
      options={lineHeights}
      onSelect={(value) => popover.choose((editor) => setSpacing(editor, value))}
    >
      <ItemAnchor>
        <ToolbarButton title={t('editor.rooster.toolbar.lineHeightButton')} {...popover.trigger}>
          <LineHeightLOutlinedIcon size={iconSize} />
        </ToolbarButton>
      </ItemAnchor>
    </LineHeightPopover>
  );
}

export function AlignItem() {
  const { t } = useTranslation();
  const { format } = useEditorUi().view;
  const popover = useItemPopover('alignStyle');
  const runCommand = useRunCommand();
  const trailingSide = format.direction === 'rtl' ? 'start' : 'end';
  const current =
    alignments.find((value) => value === format.textAlign) ??
    ((format.textAlign ?? 'start') === trailingSide ? 'right' : 'left');
  const Icon = alignmentIcons[current];

  return (
    <OptionListPopover
      {...popover.shell}
      options={alignments.map((value) => ({ value, label: t(`editor.rooster.align.${value}`) }))}
      selectedValue={current}
      onSelect={(value) => popover.choose((editor) => setAlignment(editor, value))}
    >
      <ItemAnchor>
        <ToolbarButton
          title={t('editor.rooster.align.left')}
          onClick={() => runCommand((editor) => setAlignment(editor, 'left'))}
        >
          <Icon size={iconSize} />
        </ToolbarButton>
        <ArrowButton title={t('editor.rooster.toolbar.alignStyle')} {...popover.trigger} />
      </ItemAnchor>
    </OptionListPopover>
  );
}
