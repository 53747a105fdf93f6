import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** They take minutes, although their files are small. */
const longTests = [
  'corvane-web/src/modules/compose/page/withClassicEditor.browser.test.tsx',
  ...['languages', 'telemetry', 'settings', 'reading', 'printAndPreview'].map(
    (name) => `tests/e2e/${name}.test.ts`,
  ),
];

/**
 * On a new machine, where no durations are known, the largest files would start first. A long test that
 * starts last keeps seven of eight cores waiting.
 */
export class LongTestsFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const rank = ({ moduleId }: TestSpecification) => {
      const index = longTests.findIndex((path) => moduleId.endsWith(path));
      return index < 0 ? longTests.length : index;
    };
    return sorted.sort((a, b) => rank(a) - rank(b));
  }
}
