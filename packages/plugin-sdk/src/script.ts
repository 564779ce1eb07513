/** What the engine itself says of a plugin's script. Nothing of it runs. */
import { spawnSync } from 'node:child_process';

/** Node.js reads modules without running them only for programs that were started so. */
const flags = ['--no-warnings', '--experimental-vm-modules'];
const read = `
const script = new vm.SourceTextModule(fs.readFileSync(0, 'utf8'), { identifier: process.argv[1] });
const imported = [];
script
  .link(name => { imported.push(name); throw undefined; })
  .then(() => Object.getOwnPropertyNames(script.namespace), () => [])
  .then(exported => console.log(JSON.stringify({ imported, exported })));
`;

export function findScriptFault(path: string, code: string): string | undefined {
  const { status, stdout, stderr } = spawnSync(process.execPath, [...flags, '--eval', read, path], {
    input: code,
    encoding: 'utf8',
  });
  // It names the line, and shows it.
  if (status !== 0) return stderr.split('\n    at ')[0]?.trim();
  const { imported, exported }: Record<string, string[]> = JSON.parse(stdout);
  const name = imported?.[0];
  if (name !== undefined) {
    const line = code.split('\n').findIndex(text => text.includes(`'${name}'`) || text.includes(`"${name}"`));
    return `${path}:${line + 1}: It imports ${name}, but all of a plugin's code has to be in this one script.`;
  }
  const registers =
    ['default', 'register'].some(word => exported?.includes(word)) || /\bBurrowlyPlugin\b/.test(code);
  return registers
    ? undefined
    : `${path}: It exports no function that Burrowly could start. It needs an \`export default\`.`;
}
