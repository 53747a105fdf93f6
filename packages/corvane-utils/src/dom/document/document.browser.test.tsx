/*
 * Tests the DOM helpers in a real browser, because they depend on layout, image decoding, media
 * queries, pointer movement and computed styles. Most tests fill `place`, an element that is
 * attached afresh for each test and removed afterwards. Helpers that keep watching are started
 * before the change they should notice, and several are stopped at the end to show that they fall
 * silent.
 */
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { createGlobalStyle, keyframes, StyleSheetManager, styled } from 'styled-components';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  blobToDataUrl,
  createExtraScopeStylisPlugin,
  findFollowingElement,
  imgToDataUrl,
  keepAutoScrollToStayVisible,
  monitorElementDraggingOver,
  observeMatchMedia,
  waitForElementToBeInDocument,
  whenRead,
} from './index.ts';

let place: HTMLElement;

beforeEach(() => {
  place = document.createElement('div');
  document.body.append(place);
});

afterEach(() => place.remove());

/**
 * Throws on no match, so a wrong selector fails here and not in a later comparison.
 */
const find = (selector: string) => {
  const element = place.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`Nothing matches ${selector}.`);
  return element;
};

const picture =
  'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"></svg>';

describe('data URLs', () => {
  it('hold a shown image at its natural size', async () => {
    // The displayed size differs from the picture's own 40 by 20, so the copy reveals which of the
    // two was used.
    const image = new Image(20, 10);
    image.src = picture;
    // The image has not been decoded yet, so there is nothing to copy.
    expect(imgToDataUrl(image)).toBeUndefined();
    await image.decode();
    const copy = new Image();
    copy.src = imgToDataUrl(image) ?? '';
    expect(copy.src).toMatch(/^data:image\/png;base64,/);
    await copy.decode();
    expect([copy.naturalWidth, copy.naturalHeight]).toEqual([40, 20]);
  });

  it('hold a blob, or tell that it could not be read', async () => {
    const blob = new Blob(['a'], { type: 'text/plain' });
    expect(await blobToDataUrl(blob)).toEqual(ok('data:text/plain;base64,YQ=='));
    // Replaces one read with a bare error event. It has to be a `function`, as the event is
    // dispatched on the reader that is `this`.
    vi.spyOn(FileReader.prototype, 'readAsDataURL').mockImplementationOnce(function (
      this: FileReader,
    ) {
      this.dispatchEvent(new ProgressEvent('error'));
    });
    expect((await blobToDataUrl(blob)).value).toMatchObject({
      code: GlobalErrCode.FILE_READER_READ_BLOB_AS_DATAURL_FAILED,
    });
  });
});

it('finds the next element in document order', () => {
  place.innerHTML = '<p id="a"><i></i></p><p id="b"></p>';
  const [a, b] = [find('#a'), find('#b')];
  // What is inside an element comes before its next sibling.
  expect(findFollowingElement(a, () => true)).toBe(find('i'));
  expect(findFollowingElement(find('i'), () => true)).toBe(b);
  // Only `a` itself would match, and the search begins after it.
  expect(findFollowingElement(a, ({ id }) => id === 'a')).toBeUndefined();
  expect(findFollowingElement(document.createElement('p'), () => true)).toBeUndefined();
});

// The container and the element are both 100 px high at first, so growing the element by `below`
// puts its end that far out of view. At 119 px the container follows all the way, at 120 px not at
// all.
it.each([
  [119, 119],
  [120, 0],
])('follows an element that ends %s px below its container by %s px', async (below, scrolled) => {
  place.innerHTML = '<div id="box" style="height: 100px; overflow: auto"><p></p></div>';
  const [box, target] = [find('#box'), find('p')];
  target.style.cssText = 'margin: 0; height: 100px';
  const stop = keepAutoScrollToStayVisible(target, box);
  target.style.height = `${100 + below}px`;
  // The position is 0 from the start, so without this pause the second case would pass before any
  // scrolling could happen.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.poll(() => box.scrollTop).toBe(scrolled);
  stop();
});

it('watches a media query', async () => {
  await page.viewport(400, 300);
  const watch = observeMatchMedia(window, '(min-width: 600px)');
  expect(watch?.observable.getValue()).toBe(false);
  await page.viewport(700, 300);
  // The change is reported some time after the resize, hence the polling.
  await expect.poll(() => watch?.observable.getValue()).toBe(true);
  watch?.clean();
});

it('watches a media query that has only the deprecated listener methods', () => {
  const listeners = new Set<(event: { matches: boolean }) => void>();
  // `matches` stays false here, so the true value at the end can only come from the event. The set
  // shows whether `clean` removed the listener.
  const list = {
    matches: false,
    addListener: listeners.add.bind(listeners),
    removeListener: listeners.delete.bind(listeners),
  };
  const watch = observeMatchMedia({ matchMedia: () => list } as unknown as Window, 'print');
  for (const listener of listeners) listener({ matches: true });
  watch?.clean();
  expect([watch?.observable.getValue(), listeners.size]).toEqual([true, 0]);
});

it('waits for an element, until it is there or nobody waits any more', async () => {
  const { signal } = new AbortController();
  const awaited = waitForElementToBeInDocument('#late', signal);
  // Added only after the wait has begun; the second call below finds the element already there.
  place.innerHTML = '<p id="late"></p>';
  expect(await awaited).toBe(find('#late'));
  expect(await waitForElementToBeInDocument('#late', signal)).toBe(find('#late'));

  const leaving = new AbortController();
  const never = waitForElementToBeInDocument('#never', leaving.signal);
  leaving.abort();
  expect(await never).toBeUndefined();
  // The signal has already aborted before this call, which must not wait either.
  expect(await waitForElementToBeInDocument('#never', leaving.signal)).toBeUndefined();
});

it('tells while something is dragged over an element or what is in it', () => {
  place.innerHTML = '<p></p>';
  const states: boolean[] = [];
  const stop = monitorElementDraggingOver({
    el: place,
    onDraggingOverStateChange: (isOver) => states.push(isOver),
  });
  // The events bubble, so those sent to the paragraph also reach the watched element.
  const drag = (type: string, element: Element = place) =>
    element.dispatchEvent(new DragEvent(type, { bubbles: true }));

  // A leave without an enter before it changes nothing.
  drag('dragleave');
  drag('dragenter');
  // On the way into a child, the enter of the child precedes the leave of the parent. The state
  // must stay true in between, and turns false only when the child is left too.
  drag('dragenter', find('p'));
  drag('dragleave');
  expect(states).toEqual([true]);
  drag('dragleave', find('p'));
  drag('dragenter');
  drag('dragenter', find('p'));
  // A drop ends the drag at once, although two elements were entered and neither was left.
  drag('drop');
  expect(states).toEqual([true, false, true, false]);
  stop();
  drag('dragenter');
  expect(states).toHaveLength(4);
});

it('gives the user time to read a text, from when they are there and look at nothing else', async () => {
  // Only these two are faked; the pointer actions below run in the real browser.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Mocked so that the result doesn't depend on whether the test window has the focus.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  onTestFinished(() => {
    vi.useRealTimers();
    hasFocus.mockRestore();
  });
  place.innerHTML = `<p>${'Not sent. '.repeat(10)}</p><button>Below</button>`;
  const onRead = vi.fn();
  whenRead(find('p'), onRead);
  const press = () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }));
  const passSeconds = (count: number) => vi.advanceTimersByTime(count * 1000);

  // Ten minutes pass in each state that must not count: before any sign of the user, without the
  // focus, and while the pointer rests on the text.
  passSeconds(600);
  press();
  passSeconds(10);
  hasFocus.mockReturnValue(false);
  window.dispatchEvent(new FocusEvent('blur'));
  passSeconds(600);
  hasFocus.mockReturnValue(true);
  press();
  passSeconds(10);
  await userEvent.hover(find('p'));
  passSeconds(600);
  await userEvent.hover(find('button'));
  passSeconds(10);
  expect(onRead).not.toHaveBeenCalled();
  // The last wait began when the pointer moved to the button. 10 seconds after that are too few,
  // 15 are enough.
  passSeconds(5);
  expect(onRead).toHaveBeenCalledOnce();
});

it('confines the styles of components to a scope', async () => {
  const plugin = createExtraScopeStylisPlugin('.scope');
  expect(plugin.name).toBe('scope-.scope');

  // Both ends are equal, so the opacity is 0.5 at whatever moment it is read.
  const fade = keyframes`from { opacity: 0.5 } to { opacity: 0.5 }`;
  const Text = styled.p`
    color: rgb(1, 1, 1);
    animation: ${fade} 9s;
    i { color: rgb(2, 2, 2); }
  `;
  const Global = createGlobalStyle`
    :root { --scope-test: 1px; }
    b { color: rgb(3, 3, 3); }
  `;
  const content = (
    <Text>
      text<i>i</i>
      <b>b</b>
    </Text>
  );
  // The same content is rendered inside and outside the scope. The red rules stand for styles of
  // the surrounding page, which the components must override.
  const { container } = await render(
    <StyleSheetManager stylisPlugins={[plugin]}>
      <style>{'.scope p { color: red } .scope p i { color: red }'}</style>
      <Global />
      <div className="scope">{content}</div>
      <div>{content}</div>
    </StyleSheetManager>,
  );
  // In document order, so the first entry is from inside the scope and the second from outside.
  const styles = (selector: string) =>
    [...container.querySelectorAll(selector)].map((element) => getComputedStyle(element));
  const black = 'rgb(0, 0, 0)';
  expect(styles('p').map(({ color }) => color)).toEqual(['rgb(1, 1, 1)', black]);
  // The animation works only if its steps keep their names; with the scope in front, `from` and
  // `to` would be invalid.
  expect(styles('p').map(({ opacity }) => opacity)).toEqual(['0.5', '1']);
  expect(styles('i').map(({ color }) => color)).toEqual(['rgb(2, 2, 2)', black]);
  expect(styles('b').map(({ color }) => color)).toEqual(['rgb(3, 3, 3)', black]);
  // The `:root` rule must stay without the scope, since the root element lies inside nothing that
  // could match it.
  expect(styles('p')[0]?.getPropertyValue('--scope-test')).toBe('1px');
});
