import { sampleEmail as email } from 'corvane-testing/node';
import { measureOpening } from './protectedMail/opening.ts';
import { measureUpload } from './protectedMail/upload.ts';
import type { Figure } from './support/figure.ts';
import { withDesktop } from './support/withDesktop.ts';

export const name = 'End-to-end encrypted mail';

export function run(): Promise<Figure[]> {
  return withDesktop(({ service, home, inClient }) => {
    service.control.setPolicy({ email, attachSizeLimit: 300 * 2 ** 20 });
    return inClient(
      async (page) => [...(await measureUpload(page, home)), ...(await measureOpening(page))],
      3000,
    );
  });
}
