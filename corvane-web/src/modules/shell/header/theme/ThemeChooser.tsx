/*
 * Shows the themes as titled groups of cover pictures, each picture being the label of a radio
 * button. It keeps no choice of its own: value decides which one is marked, and a click only
 * reports the id through onChange.
 */
import { useId } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getThemeCoverSrc, type ThemeId } from '#web/service/theme/index.ts';

const Group = styled.fieldset`
  display: grid;
  grid-template-columns: repeat(5, 1fr);
  gap: 12px 16px;
  margin: 0 0 16px;
  padding: 0;
  border: 0;

  legend {
    margin-bottom: 8px;
    padding: 0;
    border: 0;
    font-size: inherit;
    font-weight: 600;
  }
`;

/**
 * The input is transparent but not removed, so the keyboard can still reach it. The outlines for
 * the checked and focused states need the picture to come directly after the input.
 */
const Choice = styled.label`
  position: relative;
  font-size: 13px;
  cursor: pointer;

  input {
    position: absolute;
    opacity: 0;
  }

  img {
    display: block;
    width: 100%;
    height: 72px;
    margin-bottom: 4px;
    border-radius: ${({ theme }) => theme.radiusPrimary};
    outline: 1px solid ${({ theme }) => theme.colorLineLight};
    object-fit: cover;
    object-position: top;
  }

  input:checked + img {
    outline: 2px solid ${({ theme }) => theme.colorLinkPrimary};
    outline-offset: 2px;
  }

  input:focus-visible + img {
    outline-width: 3px;
  }
`;

export function ThemeChooser({
  groups,
  value,
  onChange,
}: {
  groups: readonly { title: string; themeIds: readonly ThemeId[] }[];
  value: ThemeId;
  onChange: (themeId: ThemeId) => void;
}) {
  const { t } = useTranslation();
  // All groups share this one name, so the arrow keys move through the themes of both groups as a
  // single set.
  const name = useId();
  return groups.map(({ title, themeIds }) => (
    <Group key={title}>
      <legend>{title}</legend>
      {themeIds.map((id) => (
        <Choice key={id}>
          <input type="radio" name={name} checked={id === value} onChange={() => onChange(id)} />
          <img src={getThemeCoverSrc(id)} alt="" />
          {t(`setting.theme.name.${id}`)}
        </Choice>
      ))}
    </Group>
  ));
}
