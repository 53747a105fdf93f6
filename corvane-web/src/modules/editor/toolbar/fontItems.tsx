import { useState } from 'react';
import { setFontName, setFontSize, setHeadingLevel } from 'roosterjs-content-model-api';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DEFAULT_FONT_SIZE } from '../core/defaultFormat.ts';
import { useEditorUi } from '../core/useEditorUi.ts';
import {
  MIXED_VALUE,
  parseFontSizeInput,
  resolveFontSizePxForUI,
} from '../popovers/formatValues.ts';
import { FontNamePopover, FontSizePopover, HeadingPopover } from '../popovers/optionPopovers.tsx';
import { comparableFontNames, getSortedFontFamilyList } from './fontFamilies.ts';
import { fontSizeOptions } from './fontSizes.ts';
import { ArrowButton, ItemAnchor, SelectButton, useItemPopover } from './itemParts.tsx';

const headingSizes = ['14px', '24px', '20px', '18px', '16px', '14px', '12px'];
const headingLevels = [0, 1, 2, 3, 4, 5, 6] as const;

export function FontNameItem() {
  const { i18n } = useTranslation();
  const { t } = useTranslation();
  const { session, view } = useEditorUi();
  const popover = useItemPopover('fontName');
  const { defaultFontStyle, additionalFontFamilies = [] } = session.getProps();

  const systemDefault = { value: '', label: t('editor.rooster.font.systemDefault') };
  const fonts = [
    ...additionalFontFamilies.map((value) => ({ value, label: value })),
    ...getSortedFontFamilyList(i18n.language.replace('-', '_')),
  ];
  const options = [systemDefault, ...fonts.map((font) => ({ ...font, fontFamily: font.value }))];
  const current =
    view.format.fontName || (view.format.coversContent ? '' : defaultFontStyle?.family);
  const names = current ? comparableFontNames(current) : [];
  const selected =
    fonts.find(({ value }) => comparableFontNames(value).some((name) => names.includes(name))) ??
    systemDefault;

  return (
    <FontNamePopover
      {...popover.shell}
      options={options}
      selectedValue={selected.value}
      // Without a family of its own, text would fall back to the user's default font.
      onSelect={(value) => popover.choose((editor) => setFontName(editor, value || 'system-ui'))}
    >
      <ItemAnchor>
        <SelectButton
          width={120}
          title={t('editor.rooster.toolbar.fontNameButton')}
          {...popover.trigger}
        >
          {selected.label}
        </SelectButton>
      </ItemAnchor>
    </FontNamePopover>
  );
}

export function HeadingItem() {
  const { t } = useTranslation();
  const { view } = useEditorUi();
  const popover = useItemPopover('heading');
  const toLevel = (value?: number) => headingLevels.find((level) => level === value) ?? 0;
  const labelOf = (level: number) =>
    level ? t('editor.rooster.heading.level', { level }) : t('editor.rooster.heading.paragraph');
  const level = toLevel(view.format.headingLevel);

  return (
    <HeadingPopover
      {...popover.shell}
      options={headingSizes.map((fontSize, value) => ({ value, fontSize, label: labelOf(value) }))}
      selectedValue={level}
      onSelect={(value) => popover.choose((editor) => setHeadingLevel(editor, toLevel(value)))}
    >
      <ItemAnchor>
        <SelectButton
          width={95}
          title={t('editor.rooster.toolbar.headingButton')}
          {...popover.trigger}
        >
          {labelOf(level)}
        </SelectButton>
      </ItemAnchor>
    </HeadingPopover>
  );
}

const SizeInput = styled.input`
  box-sizing: border-box;
  width: 36px;
  height: 28px;
  padding: 0 2px;
  border: 0;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  color: ${({ theme }) => theme.buttonColorDefaultText};
  background: none;
  font: inherit;
  font-size: 12px;
  text-align: center;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &:focus {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
    outline-offset: -2px;
  }

  &:disabled {
    color: ${({ theme }) => theme.buttonColorDefaultDisabledText};
  }
`;

export function FontSizeItem() {
  const { t } = useTranslation();
  const { session, view } = useEditorUi();
  const popover = useItemPopover('fontSize');
  const [draft, setDraft] = useState<string>();

  const defaultFontSizePx = session.getProps().defaultFontStyle?.size || DEFAULT_FONT_SIZE;
  const rawSize =
    view.format.fontSize ?? (view.format.coversContent ? DEFAULT_FONT_SIZE : undefined);
  const emBasePx =
    Number.parseFloat(getComputedStyle(session.root).fontSize) ||
    Number.parseFloat(defaultFontSizePx) ||
    16;
  const size = resolveFontSizePxForUI(rawSize, { defaultFontSizePx, emBasePx, remBasePx: 16 });
  const isMixed = rawSize === MIXED_VALUE;

  const apply = (value: string) => {
    setDraft(undefined);
    popover.choose((editor) => setFontSize(editor, value));
  };
  const commit = () => {
    const pixels = parseFontSizeInput(draft ?? '');
    if (pixels) apply(`${pixels}px`);
    else setDraft(undefined);
  };

  return (
    <FontSizePopover
      {...popover.shell}
      options={fontSizeOptions}
      selectedValue={isMixed ? '' : size.selectedPx}
      onSelect={apply}
    >
      <ItemAnchor>
        <SizeInput
          aria-label={t('editor.rooster.toolbar.fontSizeButton')}
          inputMode="decimal"
          value={draft ?? (isMixed ? '' : size.displayPx.replace(/px$/, ''))}
          onFocus={(event) => event.target.select()}
          onChange={(event) => setDraft(event.target.value)}
          // A click into the body makes a new selection, which the typed size was not meant for.
          onBlur={(event) =>
            event.relatedTarget === session.root ? setDraft(undefined) : commit()
          }
          onKeyDown={(event) => {
            if (event.key === 'Escape') setDraft(undefined);
            if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
            event.preventDefault();
            commit();
            session.editor.focus();
          }}
        />
        <ArrowButton title={t('editor.rooster.toolbar.fontSizePresets')} {...popover.trigger} />
      </ItemAnchor>
    </FontSizePopover>
  );
}
