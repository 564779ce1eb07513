import assert from 'node:assert/strict';
import { test } from 'node:test';
import { buildCursorRulesPreview, cursorMcpSettings, getCursorGlobalMcpPath } from '.';

test('Cursor finds the pet among the servers of all projects, and rules that can be copied into one', () => {
  assert.equal(getCursorGlobalMcpPath('/home/ada'), '/home/ada/.cursor/mcp.json');
  const server = { command: 'node', args: ['x'] };
  assert.equal(cursorMcpSettings.servers, 'mcpServers');
  assert.deepEqual(cursorMcpSettings.buildEntry(server), { type: 'stdio', ...server });
  assert.match(
    buildCursorRulesPreview(),
    /^<!-- BURROWLY:CURSOR_RULES:START -->\n.*burrowly_say.*:END -->\n$/s,
  );
});
