import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import {
  ControlledMailBoxInput,
  type ControlledMailBoxInputHandle,
  type ControlledMailBoxInputProps,
} from '../addressInput/index.ts';

export interface EditInputHandle extends ControlledMailBoxInputHandle {
  getInputValue: () => string;
  setInputValue: (text: string) => void;
}

export interface EditInputProps
  extends Omit<ControlledMailBoxInputProps, 'value' | 'onChange' | 'ref'> {
  onType: () => void;
  ref: Ref<EditInputHandle>;
}

/** The address input among the tags. It keeps its text to itself, so that typing draws nothing else. */
export function EditInput({ onType, ref, ...others }: EditInputProps) {
  const [text, setText] = useState('');
  const latestText = useRef('');
  const input = useRef<ControlledMailBoxInputHandle>(null);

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
    <ControlledMailBoxInput
      {...others}
      ref={input}
      value={text}
      onChange={(next) => {
        setInputValue(next);
        onType();
      }}
    />
  );
}
