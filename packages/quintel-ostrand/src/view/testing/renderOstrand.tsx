/*
 * Mounts the document editor in a real page and gives tests the handles to drive and read it. A
 * small host component keeps the value in React state: a change from the editor is recorded,
 * stored and passed on to the test's own handler, and the new value comes back in as a prop. Keys
 * go through the browser's user events, composed text through a DevTools session, and the helpers
 * for both wait for a frame, so a test can read the page right after them.
 */
import { type CSSProperties, StrictMode, useState } from 'react';
import { cdp, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  type Change,
  type Controller,
  createSchemaPlugin,
  type Plugin,
} from '../../engine/index.ts';
import {
  Block,
  Document,
  Inline,
  Mark,
  type Node,
  Selection,
  Text,
  TextPoint,
  Value,
} from '../../model/index.ts';
import { Content } from '../content/Content.tsx';
import { Provider, type ProviderProps } from '../Provider.tsx';
import { VoidInlineWrapper } from '../rendering/voidWrappers.tsx';

/** Paragraphs; between asterisks, text is bold. */
export function createValue(paragraphs: readonly string[]): Value {
  const nodes = paragraphs.map((text) => {
    // Splitting puts bold text at the odd places: 'a*b*' gives 'a', 'b' and '', of which 'b' is
    // bold and the empty end is dropped. The first part stays even when empty, so an empty
    // paragraph still has a leaf.
    const leaves = text
      .split('*')
      .map((part, index) => ({ text: part, marks: index % 2 ? [Mark.create('bold')] : [] }))
      .filter((leaf, index) => index === 0 || leaf.text !== '');
    return Block.create({ nodes: [Text.create({ leaves })] });
  });
  return Value.create({ document: Document.create({ nodes }) });
}

const boldPlugin: Plugin = {
  renderMark: ({ mark, children }, _, next) =>
    mark.type === 'bold' ? <b>{children()}</b> : next(),
};

export const readText = ({ document }: Value) => document.nodes.map((node: Node) => node.text);

/** A paragraph with the name of a person, which takes no text. */
export function withMention(before: string, name: string, behind: string): Value {
  // The name lives in the data and the text inside is empty. So the name appears on the screen
  // through mentionPlugin but not in the text that readText returns.
  const mention = Inline.create({ type: 'mention', data: { name }, nodes: [Text.create('')] });
  const nodes = [Text.create(before), mention, Text.create(behind)];
  return Value.create({ document: Document.create({ nodes: [Block.create({ nodes })] }) });
}

const mentionPlugin: Plugin = {
  schema: createSchemaPlugin({ inlines: { mention: { isVoid: true } } }),
  renderNode: ({ node, attributes }, _, next) =>
    Inline.isInline(node) && node.type === 'mention' ? (
      <VoidInlineWrapper attributes={attributes}>{String(node.data.name)}</VoidInlineWrapper>
    ) : (
      next()
    ),
};

type Options = Omit<ProviderProps, 'value'> & {
  /**
   * Spread after the defaults, so a lineHeight given here replaces the one in the font shorthand.
   */
  style?: CSSProperties;
  placeholder?: string;
  /** What scrolls the editor. */
  container?: HTMLElement;
};

/** Mounts an editor whose host keeps the value, as pages do. */
export async function renderOstrand(content: readonly string[] | Value, options: Options = {}) {
  // What remains in settings goes to the Provider as it is. onChange and plugins are taken out
  // because the host adds to them instead of letting them replace its own.
  const { style, placeholder, container, onChange, plugins = [], ...settings } = options;
  let controller: Controller | undefined;
  let setValue: (value: Value) => void = () => undefined;
  const changes: Change[] = [];
  const initial = Value.isValue(content) ? content : createValue(content);
  function Host() {
    const [value, set] = useState(initial);
    // Lets code outside React set the host's state. It is assigned during rendering, so it is
    // usable once the editor is mounted.
    setValue = set;
    return (
      <Provider
        {...settings}
        value={value}
        plugins={[...plugins, boldPlugin, mentionPlugin]}
        onChange={(change, abort) => {
          changes.push(change);
          // Without this the host would keep handing the old value back to the editor.
          set(change.value);
          onChange?.(change, abort);
        }}
        controllerRef={(created) => {
          controller = created;
        }}
      >
        <Content
          aria-label="Message"
          {...(placeholder !== undefined && { placeholder })}
          {...(container && { getScrollableContainer: () => container })}
          style={{ width: 400, font: '16px/20px Arial, sans-serif', ...style }}
        />
      </Provider>
    );
  }
  // In development, StrictMode repeats renders and effects, so the editor also has to survive
  // being set up twice.
  const screen = await render(
    <StrictMode>
      <Host />
    </StrictMode>,
    container && { container },
  );
  if (!controller) throw new Error('The editor did not start');
  const editor = controller;
  const root = screen.container.querySelector('[data-ostrand-content]') as HTMLElement;

  /** Puts the caret into a paragraph, and the focus into the editor. */
  async function placeCaret(paragraph: number, offset: number) {
    // The offset counts in the first text node of the paragraph. In 'Ask ' followed by a mention,
    // 4 is the place right before the mention.
    const text = editor.value.document.nodes[paragraph]?.getFirstText();
    if (!text) throw new Error(`There is no paragraph ${paragraph}`);
    editor.withCommand(() => {
      editor.command('select', Selection.at(new TextPoint({ key: text.key, offset })));
      editor.setIsFocused(true);
    });
    await settle();
  }

  return {
    controller: editor,
    root,
    changes,
    placeCaret,
    // Calls through the variable, because Host assigns the real setter only when it renders.
    setValue: (value: Value) => setValue(value),
    unmount: screen.unmount,
    /** What the host has got. */
    reported: () => readText(changes.at(-1)?.value ?? initial),
    // Takes the paragraphs from the page, not from the value, without the U+FEFF characters in
    // them. With virtualized content these are just the ones now rendered.
    shown: () =>
      [...root.querySelectorAll('[data-ostrand-leaf-block]')].map((block) =>
        block.textContent.replaceAll('\ufeff', ''),
      ),
    caret: () => root.querySelector('[data-ostrand-caret]'),
  };
}

/** Until what was changed is rendered. */
export const settle = () => new Promise((resolve) => requestAnimationFrame(resolve));

/**
 * In the key syntax, '{Shift>}' holds a key down until '{/Shift}' releases it; letters outside
 * braces are typed.
 */
export const press = async (keys: string) => {
  await userEvent.keyboard(keys);
  await settle();
};

interface DevToolsSession {
  send(method: string, params: object): Promise<unknown>;
}
const devTools = () => cdp() as DevToolsSession;

/** The desktop host grants this to the application's pages. */
export async function allowClipboardAccess() {
  const { targetInfo } = (await devTools().send('Target.getTargetInfo', {})) as {
    targetInfo: { browserContextId: string };
  };
  // The permission is granted to a whole browser context, so the id of the one that holds this
  // page is asked for first.
  const { browserContextId } = targetInfo;
  const permissions = ['clipboardReadWrite', 'clipboardSanitizedWrite'];
  await devTools().send('Browser.grantPermissions', { browserContextId, permissions });
}

/** Drives the browser's real input-method pipeline. */
export const inputMethod = {
  async compose(text: string) {
    // Both ends at the length put the input method's caret behind the composed text, at 3 for
    // 'にほん'.
    const place = { selectionStart: text.length, selectionEnd: text.length };
    await devTools().send('Input.imeSetComposition', { text, ...place });
    await settle();
  },
  // Also works with no composition open, and then inserts the text without key presses, as an
  // emoji picker does.
  async commit(text: string) {
    await devTools().send('Input.insertText', { text });
    await settle();
  },
};
