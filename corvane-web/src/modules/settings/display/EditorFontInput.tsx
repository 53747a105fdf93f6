/*
 * Shows a select each for family, size and colour, followed by a sample text in the chosen font.
 * The component keeps no state: a select reports a whole new font object in which just its own
 * part differs. The keys of the choices decide the order of the selects and the translation keys
 * of their labels.
 */
import { useTheme } from 'styled-components';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type EditorFontStyle,
  fontSizeOptions,
  getSortedFontFamilyList,
} from '#web/modules/editor/index.ts';
import { keysOf, SettingsControlGroup, SettingsInline, SettingsSelect } from '../frame/index.ts';

/**
 * The hex value is what gets stored, while the name only finds the label. If a value changes here,
 * fonts stored with the old one appear as an unnamed extra option.
 */
const colors = {
  black: '#000000',
  grey: '#595959',
  blue: '#1F4E9E',
  green: '#1E6B3A',
  red: '#B3261E',
  purple: '#6B3FA0',
} as const;

/** The family, size and colour that new mail starts with; an empty part is the default. */
export function EditorFontInput({
  value,
  onChange,
}: {
  value: EditorFontStyle;
  onChange: (font: EditorFontStyle) => void;
}) {
  const { t, i18n } = useTranslation();
  const { extraFontFamilies = [] } = useFeatureSet();
  const { colorScheme } = useTheme();
  const choices = {
    family: [
      ...getSortedFontFamilyList(i18n.language).map(({ label, value }) => ({ label, value })),
      ...extraFontFamilies.map((name) => ({ label: name, value: name })),
    ],
    size: fontSizeOptions.map(({ value, labelKey }) => ({ value, label: t(labelKey) })),
    color: keysOf(colors).map((name) => ({
      value: colors[name],
      label: t(`setting.display.font.color.${name}`),
    })),
  };

  function renderSelect(part: keyof EditorFontStyle) {
    const options = [
      { value: '', label: t(`setting.display.font.${part}.default`) },
      ...choices[part],
    ];
    // Another client may have stored a value that isn't offered here.
    const stored = value[part];
    // A stored colour such as '#123456' matches no option, so it is appended with itself as the
    // label and the select can still show it. An empty part matches the default entry and adds
    // nothing.
    if (!options.some((option) => option.value === stored)) {
      options.push({ value: stored, label: stored });
    }
    return (
      <SettingsSelect
        key={part}
        aria-label={t(`setting.display.font.${part}`)}
        width={part === 'size' ? 140 : 164}
        options={options}
        value={stored}
        onChange={(chosen) => onChange({ ...value, [part]: chosen })}
      />
    );
  }

  // Renamed to the CSS property names, so that they can go into the sample's style as they are.
  const { family: fontFamily, size: fontSize, color } = value;
  return (
    <SettingsControlGroup style={{ padding: 0 }}>
      <SettingsInline>{keysOf(choices).map(renderSelect)}</SettingsInline>
      {/* The colours are meant for a white page. */}
      <span style={{ fontFamily, fontSize, color: colorScheme === 'dark' ? undefined : color }}>
        {t('setting.display.font.sample')}
      </span>
    </SettingsControlGroup>
  );
}
