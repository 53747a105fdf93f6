/*
 * Runs one set of expectations against two renderers of mail HTML, in a real browser, so that both
 * keep the same behavior. Most cases call show, which renders a body beside a button in a box 400
 * pixels wide, and then look into the frame's document or act on it with real clicks and keys. The
 * last test stands apart: it covers the newer view alone and checks that work done while a mail is
 * hidden is used when the mail appears.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { startDrag } from 'corvane-testing/device';
import { Activity } from 'react';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { HtmlRendererV2, type HtmlRendererV2Props } from './HtmlRendererV2.tsx';
import { HtmlRenderer } from './legacy/index.ts';
import { MAIL_CONTENT_ID_SOURCE_ATTRIBUTE } from './prepare/contentIdReferences.ts';

/**
 * Has a visible effect if it ever runs: the title of the top page changes, which the tests can
 * compare.
 */
const attack = "top.document.title='ran'";
const web = 'https://hollin.example/';

describe.each([
  { view: 'newer', Renderer: HtmlRendererV2 },
  { view: 'older', Renderer: HtmlRenderer },
])('the $view view', ({ Renderer }) => {
  // The extra props are spread last, so they can replace the defaults. Keep the title as it is,
  // because inFrame finds the frame by it.
  async function show(body: string, props: Partial<HtmlRendererV2Props> = {}) {
    const onElementClick = vi.fn();
    const view = (html: string) => (
      <div style={{ width: 400 }}>
        <button type="button">Reply</button>
        <Renderer body={html} title="Body" onElementClick={onElementClick} {...props} />
      </div>
    );
    const { container, rerender } = await render(view(body));
    // Looks the frame up at each call, since a new render may put another one in its place.
    const frame = () => container.querySelector('iframe') as HTMLIFrameElement;
    return {
      frame,
      onElementClick,
      doc: () => frame().contentDocument as Document,
      inFrame: page.frameLocator(page.getByTitle('Body')),
      showNext: (html: string) => rerender(view(html)),
    };
  }

  // Each body has a different way to run script, leave the page or lie over it. The word Go gives
  // the test something to click, which is the moment when links, forms and handlers would act.
  it.each([
    `<script>${attack}</script><p>Go</p>`,
    `<img src="x" onerror="${attack}"><p onclick="${attack}">Go</p>`,
    `<svg onload="${attack}"><a xlink:href="javascript:${attack}"><text y="20">Go</text></a></svg>`,
    `<a href="javascript:${attack}">Go</a>`,
    `<a target="_top" href="${web}">Go</a>`,
    `<base href="${web}" target="_top"><a target="_self" href="page">Go</a>`,
    `<meta http-equiv="refresh" content="0;url=${web}"><p>Go</p>`,
    `<form action="${web}"><button formaction="${web}">Go</button></form>`,
    `<iframe srcdoc="<script>${attack}</script>"></iframe><object data="file:///etc/passwd"></object><p>Go</p>`,
    `<math><mtext><table><mglyph><style><img src=x onerror="${attack}"></style></table></math><p>Go</p>`,
    '<p style="position: fixed; inset: -500px; z-index: 9999; padding: 500px">Go</p>',
  ])('neither runs, navigates nor covers the page: %s', async (html) => {
    const title = document.title;
    const { doc, frame, inFrame } = await show(html);
    // Kept for comparison after the clicks: a navigation would give the frame another document,
    // even if that looked the same.
    const shown = doc();
    await inFrame.getByText('Go', { exact: true }).click({ force: true });
    // A real click on the page's own control proves that it is reachable, and lets events settle.
    await page.getByRole('button', { name: 'Reply' }).click();

    expect(document.title).toBe(title);
    expect(frame().contentDocument).toBe(shown);
    // The list must match exactly. Without allow-scripts, allow-forms or a top navigation token
    // the browser itself refuses these, while allow-same-origin lets the page reach into the
    // document.
    expect([...frame().sandbox]).toEqual(['allow-same-origin']);
    const active =
      'script, iframe, object, base, meta, [onerror], [onload], [onclick], [href^="javascript"]';
    expect(shown.querySelector(active)).toBeNull();
  });

  it.each([
    ['hollin.example/plan', 'http://hollin.example/plan'],
    ['mailto:ann@hollin.example', 'mailto:ann@hollin.example'],
    ['#end', '#end'],
    ['/relative', undefined],
  ])('hands a click on %s to the host as %s', async (href, expected) => {
    // No absoluteUrlPrefix is passed, so /relative has nothing to be resolved against. The click
    // is still reported, with an undefined href.
    const { inFrame, onElementClick } = await show(`<a href="${href}">Go</a>`);
    await inFrame.getByText('Go').click();
    expect(onElementClick.mock.calls.map(([, link]) => link)).toEqual([{ href: expected }]);
  });

  it('opens a link by the middle button, which does nothing else', async () => {
    const { inFrame, onElementClick } = await show('<p>Text</p><a href="#end">Go</a>');
    await inFrame.getByText('Text').click({ button: 'middle' });
    await inFrame.getByText('Go').click({ button: 'middle' });
    // Comparing the whole list also proves that the click on the plain text reported nothing.
    expect(onElementClick.mock.calls.map(([, link]) => link)).toEqual([{ href: '#end' }]);
  });

  it('scrolls the page around it by the space bar', async () => {
    const { container } = await render(
      <div style={{ height: 200, overflow: 'auto' }}>
        <Renderer body={'<p>Line</p>'.repeat(100)} title="Body" />
      </div>,
    );
    const scroller = container.firstElementChild as HTMLElement;
    // The click puts the keyboard focus inside the frame, so the key press starts there and yet
    // has to move the scroller outside it.
    await page.frameLocator(page.getByTitle('Body')).getByText('Line').first().click();
    await userEvent.keyboard(' ');
    await expect.poll(() => scroller.scrollTop).toBeGreaterThan(100);
  });

  it('resolves service images, and removes content ids, local files and viewport heights', async () => {
    const { doc } = await show(
      `<style>@media all { p { height: 100vh; color: red } }</style><p>Text</p>
    <img src="/a.png"><img src="cid:logo"><img srcset="cid:x 1x, ${web}b.png 2x"><img src="file:///etc/a.png">`,
      { absoluteUrlPrefix: location.origin, blockRemoteContent: true },
    );
    // The images come in document order, the same order as in the body above.
    const [relative, inline, withSet, local] = doc().images;
    expect(relative?.getAttribute('src')).toBe(`${location.origin}/a.png`);
    expect([
      inline?.getAttribute('src'),
      inline?.getAttribute(MAIL_CONTENT_ID_SOURCE_ATTRIBUTE),
    ]).toEqual([null, 'cid:logo']);
    // Only the cid candidate is dropped from the set; the web candidate keeps its 2x descriptor.
    expect(withSet?.getAttribute('srcset')).toBe(`${web}b.png 2x`);
    expect(local?.getAttribute('src')).toBeNull();
    const rules = [...doc().styleSheets].flatMap(({ cssRules }) => [...cssRules]);
    // The mail's rule is the last one, after any that the view adds. Its text is that of the whole
    // media block, so the pattern isn't anchored; it shows that the height went and the color
    // stayed.
    expect(rules.at(-1)?.cssText).toMatch(/p \{ color: red; \}/);
  });

  // The box is 400 pixels wide, so 1600 by 400 shrinks by four to 400 by 100, while smaller images
  // keep their size. With height: auto the square viewBox decides, which turns a width of 200 into
  // a height of 200.
  it.each([
    ['width="1600" height="400"', 400, 100],
    ['width="40" height="10"', 40, 10],
    ['width="100%" height="30"', 400, 30],
    ['width="1" height="0"', 1, 0],
    ['width="200" height="50" style="height: auto"', 200, 200],
  ])('sizes an image with %s', async (attributes, width, height) => {
    const src =
      "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 9 9'/%3E";
    const { doc } = await show(`<img src="${src}" ${attributes}>`);
    const size = () => [doc().images[0]?.offsetWidth, doc().images[0]?.offsetHeight];
    await expect.poll(size).toEqual([width, height]);
  });

  it("keeps the body's attributes, follows its height, and leaves nothing for the next mail", async () => {
    // The first mail sets a background, a white text color and a height of 900 pixels. All three
    // would show in the second mail if the view carried anything over.
    const { doc, frame, showNext } = await show(
      '<style>p { color: white }</style><body bgcolor="#102030"><p style="height: 900px">Dark</p>',
    );
    expect(getComputedStyle(doc().body).backgroundColor).toBe('rgb(16, 32, 48)');
    expect(frame().offsetHeight).toBeGreaterThan(900);

    await showNext('<p>Plain</p>');
    expect(doc().body.getAttribute('bgcolor')).toBeNull();
    expect(getComputedStyle(doc().body.firstElementChild as Element).color).not.toBe(
      'rgb(255, 255, 255)',
    );
    // Polled, because the frame may shrink some time after the new mail is in it.
    await expect.poll(() => frame().offsetHeight).toBeLessThan(100);
  });

  it.each([
    ['<p>Text</p>', true],
    ['<meta name="color-scheme" content="only light"><p>Text</p>', false],
    ['<body style="color-scheme: light only"><p>Text</p>', false],
  ])('in dark mode, inverts %s: %s', async (html, isInverted) => {
    const { doc } = await show(html, { autoDarkMode: true });
    expect(getComputedStyle(doc().body).filter.includes('invert')).toBe(isInverted);
  });

  it('shows mail that chooses no font in the web font of the page', async () => {
    const { container } = await render(
      <div style={{ font: "20px 'Inter Variable', monospace" }}>
        <Renderer
          title="Body"
          body={'<b>Illinois</b> <b style="font-family: monospace">Illinois</b>'}
        />
      </div>,
    );
    const widths = () =>
      [...(container.querySelector('iframe')?.contentDocument?.querySelectorAll('b') ?? [])].map(
        ({ offsetWidth }) => offsetWidth,
      );
    // The second word is forced to monospace, so the two would be about equally wide if the first
    // fell back to it as well. Until the elements exist the ratio is 0 / 0, which is NaN and fails
    // the comparison, so polling goes on.
    await expect.poll(() => (widths()[0] ?? 0) / (widths()[1] ?? 0)).toBeLessThan(0.9);
  });

  describe('with the clipboard', () => {
    haveClipboardAlone();

    it('copies and drags the colors of the author, but none of the theme', async () => {
      const picture =
        "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='90' height='90'/%3E";
      const body = `<style>.due { color: #c00 }</style><p>Berth <span class="due">12</span> <a href="${web}">plan</a> <img src="${picture}"></p><p>Regards <a href="#">top</a></p>`;
      const { doc, frame } = await show(body, { autoDarkMode: true });
      const image = doc().querySelector('img') as HTMLImageElement;
      // Read before and after copying: the clipboard must get other colors than the screen shows,
      // and the screen must end up as it was.
      const shownStyle = () => [
        getComputedStyle(image).filter,
        getComputedStyle(image).backgroundColor,
      ];
      await expect.poll(shownStyle).toEqual(['invert(1) hue-rotate(180deg)', 'rgb(255, 255, 255)']);
      const shown = getComputedStyle(doc().body).color;
      // Collects the distinct inline values in the order of their first appearance. Filters are
      // included so that a leftover inversion would show up as an extra entry. Missing HTML
      // becomes an empty string and fails the text check.
      const listColors = (html = '') => {
        const { body: copied } = new DOMParser().parseFromString(html, 'text/html');
        expect(copied.textContent).toContain('Berth 12 plan');
        const styled = [...copied.querySelectorAll<HTMLElement>('[style]')].map(
          ({ style }) => style,
        );
        const values = styled.flatMap(({ color, filter, backgroundColor }) => [
          color,
          filter,
          backgroundColor,
        ]);
        return [...new Set(values)].filter(Boolean);
      };

      doc().defaultView?.focus();
      doc().getSelection()?.selectAllChildren(doc().body);
      await userEvent.copy();
      // The listener has to be in place before the paste. It sits on the page's window, which is
      // why the focus moves out of the frame first.
      const pasted = new Promise<string | undefined>((resolve) => {
        const read = (event: ClipboardEvent) => resolve(event.clipboardData?.getData('text/html'));
        window.addEventListener('paste', read, { once: true });
      });
      window.focus();
      await userEvent.paste();
      const html = await pasted;
      // The "#" link in the body must not turn into an address of the page.
      expect(html).not.toContain(location.origin);
      // Black and blue are what a page has that sets no color.
      expect(listColors(html)).toEqual(['rgb(0, 0, 0)', 'rgb(204, 0, 0)', 'rgb(0, 0, 238)']);
      await expect.poll(shownStyle).toEqual(['invert(1) hue-rotate(180deg)', 'rgb(255, 255, 255)']);
      expect(getComputedStyle(doc().body).color).toBe(shown);

      let dragged: string | undefined;
      // An event reaches the window last as it bubbles, so the data set by listeners further down
      // is already there. Events don't cross the border of a frame, hence the second one sent to
      // the page's window.
      doc().defaultView?.addEventListener('dragstart', ({ dataTransfer }) => {
        dragged = dataTransfer?.getData('text/html');
        window.dispatchEvent(new Event('dragstart'));
      });
      const { x, y } = frame().getBoundingClientRect();
      const text = doc().querySelector('p')?.getBoundingClientRect() as DOMRect;
      const start = { x: x + text.x + 10, y: y + text.bottom - 10 };
      await (await startDrag(start))?.drop(start);
      expect(listColors(dragged)).toEqual(['rgb(204, 0, 0)']);
    });
  });

  it('cancels copying from a locked body', async () => {
    const { doc, inFrame } = await show('<p style="user-select: text !important">Secret</p>', {
      disableBodySelection: true,
    });
    await userEvent.tripleClick(inFrame.getByText('Secret'));
    // It must be cancelable, or defaultPrevented would stay false whatever the handler does.
    const copy = new ClipboardEvent('copy', { bubbles: true, cancelable: true });
    doc().body.dispatchEvent(copy);
    expect(copy.defaultPrevented).toBe(true);
  });

  it.each(['<div>', '<b>', '<table><td>'])('shows 200,000 nested %s as plain text', async (tag) => {
    const { doc } = await show(`${tag.repeat(200_000)}Deep down`);
    expect(doc().body.textContent).toContain('Deep down');
    // The count includes html, head and body, so hardly any of the 200,000 elements can be left.
    expect(doc().querySelectorAll('*').length).toBeLessThan(10);
  });

  it('shows all of a large body after its beginning', async () => {
    const onRendered = vi.fn();
    const { doc, frame } = await show(
      `${'<p>A line of the report.</p>'.repeat(12_000)}<p>The end</p>`,
      { onRendered },
    );
    // Once this has been called, the last paragraph can be relied on to be in the body.
    await expect.poll(() => onRendered).toHaveBeenCalledOnce();
    const end = doc().body.lastElementChild as HTMLElement;
    expect(end.textContent).toBe('The end');
    // With 12,000 lines before it, this asks for about 17 pixels a line, so lines without a layout
    // would fail it.
    await expect.poll(() => end.offsetTop).toBeGreaterThan(200_000);
    expect(frame().offsetHeight).toBeGreaterThan(end.offsetTop);
  });

  it('shows every row of a long table in its place', async () => {
    const rows = Array.from({ length: 4000 }, (_, row) => `<tr><td>Row</td><td>${row}</td></tr>`);
    // The comments add 240,000 characters to the source but nothing to see, so the table is
    // followed by a long rest.
    const { doc } = await show(
      `<table>${rows.join('')}</table>${'<!-- padding -->'.repeat(15_000)}`,
    );
    const table = () => doc().querySelector('table') as HTMLTableElement;
    const isShown = () => table().rows[3999]?.offsetHeight;
    await expect.poll(isShown).toBeGreaterThan(0);
    // Comparing all the numbers in order catches rows that are lost, doubled or moved.
    expect([...table().rows].map(({ cells }) => cells[1]?.textContent)).toEqual(
      rows.map((_, row) => `${row}`),
    );
    expect([...table().rows].every(({ offsetHeight }) => offsetHeight > 0)).toBe(true);
  });
});

it('opens a body that was sanitised while it was out of sight', async () => {
  // Beside other tests, the browser may never be idle.
  vi.stubGlobal('requestIdleCallback', (callback: () => void) => setTimeout(callback));
  // Must be replaced together with its partner: the handle now comes from setTimeout, so
  // clearTimeout has to cancel it.
  vi.stubGlobal('cancelIdleCallback', clearTimeout);
  onTestFinished(() => void vi.unstubAllGlobals());
  // The spy still calls the real parser; it just counts the calls.
  const parse = vi.spyOn(DOMParser.prototype, 'parseFromString');
  const view = (mode: 'visible' | 'hidden', body = `<p onclick="${attack}">Ahead</p>`) => (
    <Activity mode={mode}>
      <HtmlRendererV2 body={body} title="Body" />
    </Activity>
  );
  const { container, rerender } = await render(view('hidden'));
  const getBody = () => container.querySelector('iframe')?.contentDocument?.body.innerHTML;
  await expect.poll(() => parse.mock.calls.length).toBeGreaterThan(0);
  // A hidden Activity doesn't run layout effects, so no frame has been acquired, although the
  // insertion effect has already had the body parsed.
  expect(getBody()).toBeUndefined();

  // Starting again from zero lets the check below prove that showing the mail reused the prepared
  // document.
  parse.mockClear();
  await rerender(view('visible'));
  expect(getBody()).toBe('<p>Ahead</p>');
  expect(parse).not.toHaveBeenCalled();

  // Its nodes are in the frame now, so they can't serve again.
  await rerender(view('hidden'));
  await rerender(view('visible'));
  expect(getBody()).toBe('<p>Ahead</p>');
  // The old body's preparation must not be shown here; the insertion effect replaces it before the
  // layout effect takes it.
  await rerender(view('visible', '<p>Next</p>'));
  expect(getBody()).toBe('<p>Next</p>');
  parse.mockRestore();
});
