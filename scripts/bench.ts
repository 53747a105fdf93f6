import { globSync } from 'node:fs';
import { basename, join } from 'node:path';

/** What a file in `bench` exports. */
interface Benchmark {
  name: string;
  run(): Promise<{ figure: string; value: string; aim?: string }[]>;
}

const folder = join(import.meta.dirname, '../bench');
const wanted = process.argv.slice(2);

for (const file of globSync('*.ts', { cwd: folder }).sort()) {
  if (wanted.length > 0 && !wanted.includes(basename(file, '.ts'))) continue;
  const benchmark: Benchmark = await import(join(folder, file));
  console.log(`\n${benchmark.name}`);
  for (const { figure, value, aim } of await benchmark.run()) {
    console.log(`  ${figure}: ${value}${aim ? ` (aim: ${aim})` : ''}`);
  }
}
