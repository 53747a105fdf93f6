import type { EngineController, Plugin } from 'quintel-ostrand/engine';
import { Commands, type Value } from 'quintel-ostrand/model';
import type { MenuLocale } from 'quintel-ostrand/view';
import {
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useCallback,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { ConfigProvider } from 'veldra-next';
import { OstrandEditor } from '../editor/OstrandEditor.tsx';
import { InputLabelBiPlugin } from './inputLabelPlugin.tsx';
import { templateInputSerializer } from './templateInputSerializer.ts';

export interface TemplateInputHandle {
  /** Puts the caret behind the prompt. */
  focus(): void;
}

export interface TemplateInputProps {
  ref?: Ref<TemplateInputHandle>;
  /** Whether the input takes the focus when it mounts, which it does by default. */
  autoFocus?: boolean;
  value?: Value;
  onChange: (value: Value) => void;
  onEnter?: () => void;
  /** Shown while the prompt is empty. */
  placeholder?: ReactNode;
  style?: CSSProperties;
  'aria-label'?: string;
  mode?: 'light' | 'dark';
  /** The entries of the menu on touch screens; in English without them. Read once. */
  menuTexts?: Partial<MenuLocale>;
}

/** Enter would split the paragraph and, with it, the label at the caret. */
const singleParagraph: Plugin = {
  key: 'singleParagraph',
  onKeyDown(event, controller, next) {
    if (event.key !== 'Enter') return next();
    event.preventDefault();
    return controller;
  },
};

function takeFocus(controller: EngineController | undefined): void {
  controller?.command(Commands.moveToEndOfDocument).setIsFocused(true);
}

/** The input for a prompt, in which a template has labels to fill in. Enter submits it. */
export function TemplateInput({
  ref,
  autoFocus = true,
  value,
  onChange,
  onEnter,
  placeholder,
  style,
  'aria-label': label,
  mode = 'light',
  menuTexts,
}: TemplateInputProps) {
  const wrapper = useRef<HTMLDivElement>(null);
  const controller = useRef<EngineController>(undefined);
  const [configs] = useState(() => ({ plugins: { contextMenu: menuTexts } }));
  const [empty] = useState(() => templateInputSerializer.text2Value(''));
  const [plugins] = useState(() => [
    InputLabelBiPlugin({
      getContainer: () => wrapper.current ?? document.body,
      popoverHidden: false,
    }),
    singleParagraph,
  ]);

  // The caret stays in view in an input that is lower than its text.
  const getScroller = useCallback(() => wrapper.current ?? window, []);
  const [takesFocus] = useState(autoFocus);
  const setController = useCallback(
    (created: EngineController) => {
      controller.current = created;
      if (takesFocus) takeFocus(created);
    },
    [takesFocus],
  );
  useImperativeHandle(ref, () => ({ focus: () => takeFocus(controller.current) }), []);

  function onKeyDown({ key, nativeEvent }: KeyboardEvent) {
    // Chromium reports the Enter that ends a composition with the code of a key in use.
    const isComposing = nativeEvent.isComposing || nativeEvent.keyCode === 229;
    if (key === 'Enter' && !isComposing) onEnter?.();
  }

  return (
    <ConfigProvider value={{ theme: 'modern', mode, locale: 'en-US' }}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the editor inside is the text field. */}
      <div ref={wrapper} data-testid="template-input" style={style} onKeyDown={onKeyDown}>
        <OstrandEditor
          aria-label={label}
          configs={configs}
          value={value ?? empty}
          onChange={(change) => onChange(change.value)}
          placeholder={placeholder}
          plugins={plugins}
          setController={setController}
          getScrollableContainer={getScroller}
        />
      </div>
    </ConfigProvider>
  );
}
