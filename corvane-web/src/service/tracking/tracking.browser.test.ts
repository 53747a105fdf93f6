import { expect, it } from 'vitest';
import { autoLogTarget, extractMailAiBins } from './index.ts';

it('writes the automatic-logging attribute in a fixed order', () => {
  expect(autoLogTarget({ c1: 'a&b', whole: false, clk: false, exp: true, itemKey: 'row' })).toEqual(
    {
      'data-autolog': 'key=row&exp=true&clk=false&whole=false&c1=a%26b',
    },
  );
  expect(autoLogTarget({ clk: true, exp: false })).toEqual({});
  expect(() => autoLogTarget({ text: '😀'.slice(0, 1) })).not.toThrow();
});

it("extracts a mail's non-empty AI headers", () => {
  expect(extractMailAiBins({ 'x-tervix-ai-bin3': 'x' })).toEqual({ AiBin3: 'x' });
  expect(extractMailAiBins({ 'x-tervix-ai-bin1': '' })).toBeUndefined();
});
