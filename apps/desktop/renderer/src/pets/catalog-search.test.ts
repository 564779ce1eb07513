/*
 * Checks when the search list is asked for and which answers count. The first test holds two
 * requests open and answers them in reverse; the second walks one controller through hiding,
 * failing, leaving and retrying while it counts requests. Steps build on the state that the
 * earlier ones left, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CatalogSearchUiState } from '../../../protocol/catalog';
import { createCatalogSearchController } from './catalog-search';

const list = (...ids: string[]): CatalogSearchUiState => ({
  source: 'remote',
  pets: ids.map(id => ({ id, displayName: id, searchText: '', category: 'all', catalogPage: 0 })),
});

/** Answers requests in the order that the test wants. */
function catalog() {
  const waiting: ((answer: CatalogSearchUiState) => void)[] = [];
  const fetcher = () => new Promise<CatalogSearchUiState>(resolve => waiting.push(resolve));
  return { waiting, fetcher };
}

test('an answer that comes after the user left and came back is dropped', async () => {
  const { waiting, fetcher } = catalog();
  const search = createCatalogSearchController();
  const first = search.startFetch(true, fetcher);
  search.leave();
  const second = search.startFetch(true, fetcher);
  // Leaving put the loading state back to idle, so the second start asked again.
  assert.equal(waiting.length, 2);
  waiting[1]?.(list('new'));
  await second;
  // This answer belongs to generation 1. Leaving made it 2 and the second start 3, so it no longer
  // matches.
  waiting[0]?.(list('old'));
  await first;
  assert.deepEqual(
    search.getState().pets?.map(({ id }) => id),
    ['new'],
  );
});

test('the list is fetched once, and again only on request or after a failure', async () => {
  let requests = 0;
  const answers = [{ ...list('pip'), error: 'No network' }, list('pip'), list('pip')];
  const fetcher = async () => answers[requests++] as CatalogSearchUiState;
  const search = createCatalogSearchController();

  await search.startFetch(false, fetcher);
  await search.startFetch(true, fetcher);
  // The hidden call asked nothing, and the error wins over the pet that came with it.
  assert.deepEqual(search.getState(), { status: 'error', error: 'No network' });
  await search.startFetch(true, fetcher);
  assert.equal(requests, 1);

  search.leave();
  await search.startFetch(true, fetcher);
  search.leave();
  await search.startFetch(true, fetcher);
  // Leaving after the failure allowed request 2; leaving after the success kept the list.
  assert.deepEqual([requests, search.getState().status], [2, 'success']);

  search.retry();
  await search.startFetch(true, fetcher);
  assert.equal(requests, 3);
});
