/*
 * Shows the parts of the assistant's design kit: the prompt field, text types, icons, small
 * components, colours and shadows. The lists of text types, colours and shadows are read from the
 * kit's own exports, so an entry added there appears here without a change. Only the prompt holds
 * state; the rest is static. A ConfigProvider around the whole section passes on the light or dark
 * mode found in the page's theme.
 */
import { useRef, useState } from 'react';
import styled, { useTheme } from 'styled-components';
import {
  Placeholder,
  TemplateInput,
  type TemplateInputHandle,
  templateInputSerializer,
} from 'tessild';
import {
  BORDER_RADIUS,
  BOX_SHADOWS,
  COLORS,
  ConfigProvider,
  DanceDot,
  Icon,
  NavBar,
  NavigationBarMobileItem,
  Text,
  TextComponents,
} from 'veldra-next';
import {
  Check20,
  Delete20,
  LeftBack20,
  Print20,
  RefreshNative20,
  RightEnter20,
  Stop20,
} from 'veldra-next/icons';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Design kit of the assistant';

/**
 * Serves colours and shadows alike: the caller sets either the background or the boxShadow as an
 * inline style.
 */
const Swatch = styled.span`
  display: block;
  width: 72px;
  height: 32px;
  border: 1px solid ${COLORS.Line};
  border-radius: ${BORDER_RADIUS.MEDIUM};
`;

const Field = styled.div`
  width: 440px;
  max-width: 100%;
  padding: 8px 12px;
  border: 1px solid ${COLORS.Line};
  border-radius: ${BORDER_RADIUS.LARGE};
`;

/**
 * The shorthand properties make each import's name its key, so the name becomes the label and the
 * component the picture. An icon must be both imported and listed here to appear.
 */
const pictures = Object.entries({
  Check20,
  Delete20,
  LeftBack20,
  Print20,
  RefreshNative20,
  RightEnter20,
  Stop20,
});

/**
 * Object.keys is typed as string[], so the cast restores the names that the type prop accepts.
 */
const textTypes = Object.keys(TextComponents) as (keyof typeof TextComponents)[];

/**
 * The template is kept as the input's value format, not as a string, and the serializer converts
 * between them.
 */
function Prompt({ template, mode }: { template: string; mode: 'light' | 'dark' }) {
  const input = useRef<TemplateInputHandle>(null);
  // The template is parsed on mount only; a later change of the prop would not alter the field.
  const [value, setValue] = useState(() => templateInputSerializer.command2Value(template));
  // Replaces the whole value instead of adding to it, then focuses the field so that typing can go
  // on. Passing on 'Invite the team to lunch' leaves exactly that text, without the 'Try ' before
  // it.
  const show = (text: string) => {
    setValue(templateInputSerializer.command2Value(text));
    input.current?.focus();
  };
  return (
    <Field>
      <TemplateInput
        ref={input}
        aria-label="Prompt"
        value={value}
        onChange={setValue}
        mode={mode}
        placeholder={
          <Placeholder
            content={[
              { type: 'text', value: 'Try ' },
              { type: 'template', value: 'Invite the team to lunch' },
            ]}
            onClick={(piece) => show(piece.value)}
          />
        }
      />
    </Field>
  );
}

export function Section() {
  // A scheme other than 'dark' counts as light, as the kit is given just these two modes.
  const mode = useTheme().colorScheme === 'dark' ? 'dark' : 'light';
  return (
    <ConfigProvider value={{ theme: 'modern', mode, locale: 'en-US' }}>
      <Specimens title="Prompt">
        <Specimen label="A template with labels to fill in">
          <Prompt
            mode={mode}
            template="Ask [whom{a supplier, a colleague}] for [what{}] by Friday"
          />
        </Specimen>
        <Specimen label="Empty">
          <Prompt mode={mode} template="" />
        </Specimen>
      </Specimens>
      <Specimens title="Text">
        {textTypes.map((type) => (
          <Specimen key={type} label={type}>
            <Text type={type}>Berth 12 is free</Text>
          </Specimen>
        ))}
      </Specimens>
      <Specimens title="Icons and small components">
        {pictures.map(([name, Picture]) => (
          <Specimen key={name} label={name}>
            <Icon size="large" svg20={<Picture />} />
          </Specimen>
        ))}
        <Specimen label="DanceDot">
          Writing <DanceDot dotNumber={3} />
        </Specimen>
        <Specimen label="NavBar">
          <NavBar style={{ width: 320 }}>
            <NavigationBarMobileItem>Back</NavigationBarMobileItem>
            <NavigationBarMobileItem align="center">Agreement</NavigationBarMobileItem>
            <NavigationBarMobileItem align="right">Done</NavigationBarMobileItem>
          </NavBar>
        </Specimen>
      </Specimens>
      <Specimens title="Colours and shadows">
        {Object.entries(COLORS).map(([name, color]) => (
          <Specimen key={name} label={name}>
            <Swatch style={{ background: color }} />
          </Specimen>
        ))}
        {Object.entries(BOX_SHADOWS).map(([name, boxShadow]) => (
          <Specimen key={name} label={name}>
            <Swatch style={{ boxShadow }} />
          </Specimen>
        ))}
      </Specimens>
    </ConfigProvider>
  );
}
