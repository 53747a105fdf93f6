import { Delete20, RightEnter20 } from 'veldra-next/icons';
import { expect, it, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MailLOutlined, VerticalAlignTopOutlined } from './drawn/setIcons.ts';
import {
  AIWritingLOutlinedIcon,
  AiIconSvgGradientWrapper,
  Delete20Icon,
  FileTypeIcon,
  MailLOutlinedIcon,
  RightArrowIcon,
} from './index.ts';

test.each([
  ['a set icon as large as the text', <MailLOutlined key="" />, 14],
  ['a set icon of its own size', <MailLOutlined key="" width="20px" height="20px" />, 20],
  ['a sized icon', <MailLOutlinedIcon key="" />, 12],
  ['a sized icon of a given size', <MailLOutlinedIcon key="" size={16} />, 16],
  ['a design-kit icon', <RightEnter20 key="" size={16} />, 16],
  ['a design-kit icon without a size', <Delete20 key="" />, 20],
  ['a scaled design-kit icon', <Delete20Icon key="" size={16} />, 20],
  ['a scaled design-kit icon of no size', <Delete20Icon key="" size={0} />, 20],
  ['an icon of the kit', <RightArrowIcon key="" size={12} />, 12],
])('%s is drawn at %3$s pixels', async (_, icon, size) => {
  const { container } = await render(<div style={{ fontSize: 14 }}>{icon}</div>);
  const box = container.querySelector('svg')?.getBoundingClientRect();
  expect([box?.width, box?.height]).toEqual([size, size]);
});

it('takes the colour of the text, except for the fixed part of the alignment icons', async () => {
  const { container } = await render(
    <span style={{ color: 'rgb(255, 0, 0)' }}>
      <MailLOutlinedIcon data-testid="box" />
      <VerticalAlignTopOutlined />
    </span>,
  );
  const fills = Array.from(
    container.querySelectorAll('path'),
    (path) => getComputedStyle(path).fill,
  );
  expect(fills).toEqual(['rgb(255, 0, 0)', 'rgb(255, 0, 0)', 'rgb(0, 137, 255)']);
  expect(page.getByTestId('box').element().querySelector('svg.pallicon')).not.toBeNull();
});

it('knows file types in any letter case, and only whole extensions', async () => {
  const draw = async (extension?: string) =>
    (await render(<FileTypeIcon extension={extension} />)).container
      .querySelector('path')
      ?.getAttribute('d');
  const other = await draw();
  expect(await draw('PDF')).toBe(await draw('pdf'));
  expect(await draw('JPEG')).toBe(await draw('webp'));
  expect(new Set([other, await draw('pdf'), await draw('png')]).size).toBe(3);
  expect([await draw('.pdf'), await draw('docx')]).toEqual([other, other]);
});

it('paints assistant icons by a gradient that can be seen, though the first one is hidden', async () => {
  await render(
    <>
      <div style={{ display: 'none' }}>
        <AiIconSvgGradientWrapper>
          <AIWritingLOutlinedIcon />
        </AiIconSvgGradientWrapper>
      </div>
      <div data-testid="shown">
        <AiIconSvgGradientWrapper style={{ display: 'block' }}>
          <AIWritingLOutlinedIcon size={16} />
        </AiIconSvgGradientWrapper>
      </div>
      <AiIconSvgGradientWrapper>No icon</AiIconSvgGradientWrapper>
    </>,
  );
  const fill = page.getByTestId('shown').element().querySelector('path')?.getAttribute('fill');
  const id = /^url\(#(.+)\)$/.exec(fill ?? '')?.[1] ?? '';
  expect(document.getElementById(id)?.closest('svg')?.checkVisibility()).toBe(true);
});
