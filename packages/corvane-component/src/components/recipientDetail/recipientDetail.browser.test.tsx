import { tokens } from 'corvane-design-tokens';
import type { ReactNode } from 'react';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { haveClipboardAlone } from '../../testing/haveClipboardAlone.ts';
import { KitThemeProvider } from '../../theme/KitThemeProvider.tsx';
import {
  CopyableRecipientsList,
  getIntersectingNodes,
  MailRecipientDetail,
  RecipientSummaryLine,
} from './index.ts';

haveClipboardAlone();

const renderInKit = (content: ReactNode) =>
  render(<KitThemeProvider tokens={tokens}>{content}</KitThemeProvider>);

const person = (name: string) => ({ name, email: `${name.toLowerCase()}@x.example` });
const people = ['Ada', 'Bob', 'Cleo'].map(person);

it('touches every node between the two ends of a range', () => {
  const root = document.createElement('div');
  root.innerHTML = '<i>one</i><b>two<u>three</u></b><s>four</s><p>five</p>';
  const text = (selector: string) => root.querySelector(selector)?.firstChild as Node;
  const touched = (start: [Node, number], end: [Node, number]) => {
    const range = document.createRange();
    range.setStart(...start);
    range.setEnd(...end);
    return [...getIntersectingNodes(range)].map((node) => node.nodeName.toLowerCase()).sort();
  };
  const all = ['#text', '#text', '#text', '#text', 'b', 'div', 'i', 's', 'u'];
  expect(touched([text('i'), 1], [text('s'), 2])).toEqual(all);
  expect(touched([root, 0], [root, 3])).toEqual(all);
  expect(touched([text('u'), 2], [text('u'), 2])).toEqual(['#text', 'b', 'div', 'u']);
});

describe('marked recipients', () => {
  it.each([
    ['Ada', 1, 'Bob', 2, 'Ada<ada@x.example>,Bob<bob@x.example>'],
    ['Ada', 0, 'Bob', 0, 'Ada<ada@x.example>'],
    ['Cleo', 1, 'Cleo', 3, 'le'],
  ])('from %s (%i) to %s (%i) are copied as %s', async (from, start, to, end, copied) => {
    const screen = await renderInKit(
      <>
        <CopyableRecipientsList
          recipients={people}
          mailBoxLabelRender={({ name }) => <b>{name}</b>}
        />
        <textarea />
      </>,
    );
    const text = (name: string) => screen.getByText(name).element().firstChild as Node;
    document.getSelection()?.setBaseAndExtent(text(from), start, text(to), end);
    await userEvent.keyboard('{Control>}c{/Control}');
    await screen.getByRole('textbox').click();
    await userEvent.keyboard('{Control>}v{/Control}');
    await expect.element(screen.getByRole('textbox')).toHaveValue(copied);
  });
});

it('copies recipients marked across rows without the labels between them', async () => {
  const screen = await renderInKit(
    <>
      <MailRecipientDetail
        toLabel="To:"
        sepToLabel="Each:"
        ccLabel="Cc:"
        bccLabel="Bcc:"
        to={[person('Ada')]}
        cc={[person('Bob')]}
        mailBoxLabelRender={({ name }) => <b>{name}</b>}
      />
      <textarea />
    </>,
  );
  const text = (name: string) => screen.getByText(name).element().firstChild as Node;
  document.getSelection()?.setBaseAndExtent(text('Ada'), 1, text('Bob'), 2);
  await userEvent.keyboard('{Control>}c{/Control}');
  await screen.getByRole('textbox').click();
  await userEvent.keyboard('{Control>}v{/Control}');
  await expect
    .element(screen.getByRole('textbox'))
    .toHaveValue('Ada<ada@x.example>,Bob<bob@x.example>');
});

it('names a row for each kind of recipients that a mail has', async () => {
  const labels = { toLabel: 'To:', sepToLabel: 'Each:', ccLabel: 'Cc:', bccLabel: 'Bcc:' };
  const ann = [{ name: 'R&D <new>', email: 'rd@x.example' }];
  const screen = await renderInKit(
    <>
      <MailRecipientDetail {...labels} bcc={ann} />
      <MailRecipientDetail {...labels} to={ann} cc={ann} isSeparatedSend />
    </>,
  );
  const groups = screen.getByRole('group').elements();
  expect(groups.map(({ textContent }) => textContent.trim())).toEqual(
    ['Bcc:', 'Each:', 'Cc:'].map((label) => `${label}R&D <new> <rd@x.example>`),
  );
  await expect.element(screen.getByRole('group', { name: 'Each:' })).toBeVisible();
});

it('shows the recipients that a line has room for, those in blind copy last', async () => {
  const more = (count: number) => `+${count}`;
  const screen = await renderInKit(
    <div data-testid="line" style={{ width: 2000 }}>
      <RecipientSummaryLine
        to={people}
        cc={[person('Dan')]}
        bcc={[person('Eve')]}
        moreTextRender={more}
      />
    </div>,
  );
  const line = screen.getByTestId('line').element() as HTMLElement;
  const text = () => line.textContent;
  expect(text()).toBe('Ada;Bob;Cleo;Dan;Eve');
  const seen = new Set<string>();
  for (let width = 200; width >= 0; width -= 10) {
    line.style.width = `${width}px`;
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    seen.add(text());
  }
  expect([...seen]).toEqual([
    'Ada;Bob;Cleo;Dan;Eve',
    'Ada;Bob;Cleo;Dan+1',
    'Ada;Bob;Cleo+2',
    'Ada;Bob+3',
    'Ada+4',
  ]);
});
