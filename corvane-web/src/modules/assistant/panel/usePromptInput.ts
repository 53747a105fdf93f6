import type { Value } from 'quintel-ostrand/model';
import { type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { type TemplateInputHandle, templateInputSerializer } from 'tessild';
import type { FeedGenerator } from '#web/service/assistant/index.ts';
import type { AddFeedArgs, AiCommandGroup, DefaultPrompt } from './types.ts';

const { command2Value, text2Value, value2Text } = templateInputSerializer;

export interface PromptInput
  extends Pick<AddFeedArgs, 'reference' | 'commands' | 'sceneIdentifier'> {
  value: Value;
  generator: FeedGenerator;
  placeholder: { current: ReactNode; change: (() => ReactNode) | undefined };
  disableEditPrompt: boolean;
  leavesFocus: boolean;
}

const toValue = (prompt: DefaultPrompt): Value =>
  prompt.type === 'template' ? command2Value(prompt.template) : text2Value(prompt.text);

/** The panel's prompt, from the first request that needs one on. */
export function usePromptInput() {
  const [input, setInput] = useState<PromptInput>();
  const field = useRef<TemplateInputHandle>(null);
  const [focusRequests, setFocusRequests] = useState(0);
  // The field has its new value by then.
  useLayoutEffect(() => {
    if (focusRequests > 0) field.current?.focus();
  }, [focusRequests]);

  const focus = useCallback(() => setFocusRequests((count) => count + 1), []);
  const change = useCallback(
    (getChange: (current: PromptInput) => Partial<PromptInput>) =>
      setInput((current) => current && { ...current, ...getChange(current) }),
    [],
  );
  const replaceValue = useCallback(
    (value: Value) => {
      // The field ignores the very values that it has reported itself.
      change(() => ({ value: value.merge({}) }));
      focus();
    },
    [change, focus],
  );

  const open = useCallback(
    (
      {
        placeholder,
        disableEditPrompt = false,
        keepsTypedPrompt = false,
        leavesFocus = false,
        ...request
      }: Omit<AddFeedArgs, 'needUserPrompt'>,
      defaultPrompt: DefaultPrompt,
    ) => {
      const { generator, reference, commands, sceneIdentifier } = request;
      const next = {
        generator,
        reference,
        commands,
        sceneIdentifier,
        disableEditPrompt,
        leavesFocus,
        value: toValue(defaultPrompt),
        placeholder: { current: placeholder?.(), change: placeholder },
      };
      setInput((last) => {
        const isKept = keepsTypedPrompt && last && value2Text(last.value) !== '';
        return isKept ? { ...next, value: last.value } : next;
      });
      if (!leavesFocus) focus();
    },
    [focus],
  );

  return {
    input,
    field,
    focus,
    open,
    replaceValue,
    setValue: (value: Value) => change(() => ({ value })),
    setCommands: (commands: readonly AiCommandGroup[]) => change(() => ({ commands })),
    setTemplate: (template: string) => replaceValue(command2Value(template)),
    setText: (text: string) => replaceValue(text2Value(text)),
    clear() {
      const { placeholder } = input ?? {};
      if (!placeholder) return;
      const next = { current: placeholder.change?.(), change: placeholder.change };
      change(() => ({ value: text2Value(''), placeholder: next }));
      focus();
    },
  };
}
