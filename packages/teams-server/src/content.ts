/** What a computer gets that has joined, until it leaves. */
import { randomUUID } from 'node:crypto';
import { answer, type Routes, refuse } from './http';
import { digestOf, type Pack } from './pack';
import type { Store } from './records';

/**
 * The pack tells a computer which versions there are; for each one it asks for a capability and
 * then fetches the ZIP with it. Both maps live only in memory, whereas the revision and the
 * devices are kept in the records.
 */
export function createContent({ records, save }: Store, readPack: () => Promise<Pack>): Routes {
  /** What somebody is fetching stays when the folder changes. */
  const artifacts: Pack['artifacts'] = new Map();
  /** Which artifact may be fetched with it. */
  const capabilities = new Map<string, string>();

  async function readItems(): Promise<Pack['items']> {
    const pack = await readPack();
    // Only adds. A version is named by the hash of its bytes, so an edited item gets an entry
    // beside the old one.
    for (const [versionId, zip] of pack.artifacts) artifacts.set(versionId, zip);
    return pack.items;
  }

  return {
    async 'GET /v1/device/team-pack'({ headers }) {
      const items = await readItems();
      const digest = digestOf(JSON.stringify(items));
      // The revision goes up only when the items differ from those last served, so it survives a
      // restart with an unchanged folder.
      if (records.digest !== digest) {
        Object.assign(records, { digest, revision: records.revision + 1 });
        save();
      }
      const { revision } = records;
      const etag = `"${revision}"`;
      // The tag is the quoted revision: a client that sends back `"4"` while 4 is current gets a
      // 304 without content.
      return headers['if-none-match'] === etag
        ? { status: 304 }
        : { ...answer({ version: 1, revision, digest, items }), headers: { etag } };
    },

    async 'POST /v1/device/artifacts/ID/capability'({ id }) {
      // Nobody has asked for the pack since the service began.
      if (!artifacts.has(id)) await readItems();
      if (!artifacts.has(id)) return refuse(404, 'artifact_not_found');
      const capability = randomUUID();
      capabilities.set(capability, id);
      return answer({ capability });
    },

    'GET /v1/device/artifacts/ID'({ id, query }) {
      const zip = artifacts.get(id);
      // A capability opens just the artifact it was made for.
      return zip && capabilities.get(query.get('capability') ?? '') === id
        ? { status: 200, content: zip }
        : refuse(403, 'capability_refused');
    },

    'POST /v1/device/deployment': () => answer({}),

    'DELETE /v1/device'({ credential }) {
      // The device is found by its credential; its answers to check-ins stay in the records.
      records.devices = records.devices.filter(device => device.credential !== credential);
      save();
      return answer({});
    },
  };
}
