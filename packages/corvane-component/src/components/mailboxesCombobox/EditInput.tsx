import {
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import {
  ControlledMailBoxInput,
  type ControlledMailBoxInputHandle,
  type ControlledMailBoxInputProps,
} from '../addressInput/index.ts';
import { InputCell } from './comboboxStyles.ts';

export interface EditInputHandle extends ControlledMailBoxInputHandle {
  getInputValue: () => string;
  setInputValue: (text: string) => void;
}

export interface EditInputProps
  extends Omit<ControlledMailBoxInputProps, 'value' | 'onChange' | 'ref'> {
  /** Whether the input stands in the place of a tag. */
  isEditing: boolean;
  onType: () => void;
  /** Called after the text has changed, also when it was taken out. */
  onTextChange: () => void;
  ref: Ref<EditInputHandle>;
}

/** The input gets wider in steps, so that it moves to the next line before a word is half typed. */
const MinWidth = 160;
const WidthStep = 80;

/**
 * The address input among the tags. It keeps its text to itself, so that typing renders nothing
 * else.
 */
export function EditInput({ isEditing, onType, onTextChange, ref, ...others }: EditInputProps) {
  const [text, setText] = useState('');
  const latestText = useRef('');
  const input = useRef<ControlledMailBoxInputHandle>(null);
  const cell = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState<number>();

  useLayoutEffect(() => {
    const field = cell.current?.querySelector('input');
    if (text === '' || isEditing || !field) return setWidth(undefined);
    const { scrollWidth, clientWidth } = field;
    setWidth((current) =>
      current !== undefined && scrollWidth <= clientWidth
        ? current
        : Math.max(MinWidth, Math.ceil((scrollWidth + 1) / WidthStep) * WidthStep),
    );
  }, [text, isEditing]);

  const reportText = useEffectEvent(onTextChange);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the owner reads the text by itself.
  useEffect(() => reportText(), [text]);

  const setInputValue = (next: string) => {
    latestText.current = next;
    setText(next);
  };
  useImperativeHandle(ref, () => ({
    focus: () => input.current?.focus(),
    getInputValue: () => latestText.current,
    setInputValue,
  }));

  return (
    <InputCell
      ref={cell}
      role="gridcell"
      data-editing={isEditing || undefined}
      style={width === undefined ? undefined : { width }}
    >
      <ControlledMailBoxInput
        {...others}
        ref={input}
        value={text}
        onChange={(next) => {
          setInputValue(next);
          onType();
        }}
      />
    </InputCell>
  );
}
