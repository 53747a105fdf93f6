import {
  createHistoryPlugin,
  createVirtualizeManager,
  type EngineController,
  IS_TOUCH_DEVICE,
  type Plugin,
} from 'quintel-ostrand/engine';
import type { Value } from 'quintel-ostrand/model';
import {
  Content,
  type ContentProps,
  createMobilePlugin,
  Provider,
  type ProviderProps,
  useController,
} from 'quintel-ostrand/view';
import { type CSSProperties, type ReactNode, useMemo } from 'react';
import { styled } from 'styled-components';
import { COLORS } from 'veldra-next';
import { isPlaceholderVisible } from './isPlaceholderVisible.ts';

interface SharedProps extends Pick<ProviderProps, 'configs'> {
  value: Value;
  /** Read once, when the editor starts. */
  plugins?: readonly Plugin[];
  style?: CSSProperties;
  /** Gets the editor's controller once it exists. */
  setController?: (controller: EngineController) => void;
}

export interface OstrandEditorProps
  extends SharedProps,
    Pick<ProviderProps, 'onChange'>,
    Omit<ContentProps, 'placeholder' | 'style' | 'ref'> {
  /** Shown while nothing is written. Controls inside take clicks. */
  placeholder?: ReactNode;
}

const defaultStyle: CSSProperties = { fontSize: 14, lineHeight: '22px' };

const noPlugins: readonly Plugin[] = [];

/** Handles and a menu, where the device has a touch screen. */
const createTouchPlugins = (configs: SharedProps['configs']): Plugin[] =>
  IS_TOUCH_DEVICE ? [createMobilePlugin(configs)] : [];

const Frame = styled.div`
  position: relative;
`;

const PlaceholderLayer = styled.div`
  position: absolute;
  inset: 0;
  overflow: hidden;
  color: ${COLORS.Text_3};
  pointer-events: none;

  button,
  a {
    pointer-events: auto;
  }
`;

function EditorPlaceholder({ style, children }: { style: CSSProperties; children: ReactNode }) {
  const controller = useController();
  const { composing, document } = controller.value;
  const first = document.getChild(0);
  if (!children || composing !== '' || !first || !isPlaceholderVisible(controller, first)) {
    return null;
  }
  return <PlaceholderLayer style={style}>{children}</PlaceholderLayer>;
}

/** The document editor with undo and the caller's plug-ins. */
export function OstrandEditor({
  configs,
  value,
  onChange,
  placeholder,
  plugins = noPlugins,
  style = defaultStyle,
  setController,
  ...content
}: OstrandEditorProps) {
  const allPlugins = useMemo(
    () => [createHistoryPlugin(), ...createTouchPlugins(configs), ...plugins],
    [configs, plugins],
  );
  return (
    <Provider
      controllerRef={setController}
      value={value}
      onChange={onChange}
      plugins={allPlugins}
      configs={configs}
      // Only where the host says what scrolls is it known which blocks are in sight.
      enableVirtualize={content.getScrollableContainer !== undefined && createVirtualizeManager}
    >
      <Frame>
        <Content {...content} style={style} />
        <EditorPlaceholder style={style}>{placeholder}</EditorPlaceholder>
      </Frame>
    </Provider>
  );
}

/** Shows a document that the user can select and copy, but not change. */
export function OstrandReader({
  configs,
  value,
  plugins = noPlugins,
  style = defaultStyle,
  setController,
}: SharedProps) {
  const allPlugins = useMemo(
    () => [...createTouchPlugins(configs), ...plugins],
    [configs, plugins],
  );
  return (
    <Provider
      controllerRef={setController}
      value={value}
      plugins={allPlugins}
      configs={configs}
      readOnly
    >
      <Content style={style} />
    </Provider>
  );
}
