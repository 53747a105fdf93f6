import { execFile } from 'node:child_process';
import { mkdir, writeFile } from 'node:fs/promises';
import { isAbsolute, join } from 'node:path';
import { promisify } from 'node:util';

const run = promisify(execFile);

/** Describes the application to the desktop, and makes it the one for URLs of a scheme. */
export async function setDefaultProtocolClient(options: {
  scheme: string;
  applicationId: string;
  applicationName: string;
  command: readonly string[];
  environment: NodeJS.ProcessEnv;
  home: string;
}): Promise<boolean> {
  const { scheme, applicationId, applicationName, command, environment: env, home } = options;
  const folder = join(env.XDG_DATA_HOME || join(home, '.local/share'), 'applications');
  const fileName = `${applicationId}-${scheme}.desktop`;
  const type = `x-scheme-handler/${scheme}`;
  const entry = [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${applicationName}`,
    // The entry stays when the application is removed, and no longer counts then.
    ...command
      .filter((argument) => isAbsolute(argument))
      .slice(0, 1)
      .map((program) => `TryExec=${program}`),
    `Exec=${command.map(quote).join(' ')} %u`,
    `MimeType=${type};`,
    'NoDisplay=true',
    '',
  ];
  try {
    await mkdir(folder, { recursive: true });
    await writeFile(join(folder, fileName), entry.join('\n'));
    await run('xdg-mime', ['default', fileName, type], { env });
    const { stdout } = await run('xdg-mime', ['query', 'default', type], { env });
    return stdout.trim() === fileName;
  } catch {
    // A desktop without these tools, or a home that can't be written, has no default programs.
    return false;
  }
}

/** An argument as the command line of a desktop entry has it. */
function quote(argument: string): string {
  // Some of the programs that read entries know no quotes, so they stand only where they must.
  if (/^[\w/.:=@+-]+$/.test(argument)) return argument;
  const escaped = argument.replaceAll('%', '%%').replaceAll(/["`$\\]/g, '\\$&');
  // The value is unescaped once as text before it is read as a command line.
  return `"${escaped.replaceAll('\\', '\\\\')}"`;
}
