/**
 * Dances when a new song begins on Spotify, and brings pause and the next song into the pet's menu.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 */

const secondMs = 1_000;
const minuteMs = 60 * secondMs;

const scopes = ['user-read-playback-state', 'user-modify-playback-state', 'user-read-currently-playing'];
const player = 'https://api.spotify.com/v1/me/player';

/** When a song ends is known, so only one that somebody has skipped is noticed so late. */
const lookEveryMs = { playing: 20 * secondMs, silent: minuteMs };
/** For the player to have done what it was told. */
const momentMs = secondMs;
/** Whoever hasn't signed in by now has closed the page long ago, and needs no word about it. */
const patienceMs = 4 * minuteMs;

/** Pixels to the right, ending where they began. */
const steps = [22, -44, 44, -44, 22];
const stepMs = 300;
const restMs = 60;
/** A pet that is further away after its dance was taken there. */
const farthest = 50;

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { t } = sdk;
  const { saysSongs = true, ...config } = await sdk.config.get();
  const [clientId, clientSecret] = [config.clientId, config.clientSecret].map(text => `${text ?? ''}`.trim());

  // The account

  let isSignedIn = (await sdk.storage.get('isSignedIn')) === true;
  /** @type {{ accessToken: string, expiresAt?: number } | undefined} */
  let token;
  /** @type {Promise<unknown> | undefined} */
  let signingIn;

  async function signIn() {
    if (!clientId) return sdk.ui.bubble(t('needsClient'));
    // Whoever asks again has lost the page.
    signingIn = undefined;
    await sdk.auth.signOut('spotify');
    // A double click.
    if (signingIn) return;
    const client = { clientId, ...(clientSecret && { clientSecret }) };
    const asked = sdk.auth.oauth({ provider: 'spotify', ...client, scopes });
    const askedAt = Date.now();
    signingIn = asked;
    await showPlayer();
    // It takes longer than a command may.
    asked
      .then(welcome, async () => {
        if (signingIn !== asked) return;
        signingIn = undefined;
        await showPlayer();
        if (Date.now() - askedAt < patienceMs) await sdk.ui.bubble(t('signInFailed'));
      })
      .catch(sdk.log.warn);
  }

  /** @param {NonNullable<typeof token>} given */
  async function welcome(given) {
    signingIn = undefined;
    token = given;
    isSignedIn = true;
    await sdk.storage.set('isSignedIn', true);
    await look();
    if (!song) await sdk.ui.bubble(t('signedIn'));
  }

  async function signOut() {
    isSignedIn = false;
    token = undefined;
    song = undefined;
    await sdk.auth.signOut('spotify');
    await sdk.storage.delete('isSignedIn');
    await sdk.schedule.cancel('look');
    await showPlayer();
  }

  // The player

  /** @type {{ id: string, name: string } | undefined} */
  let song;
  let isPlaying = false;
  let isAway = false;

  async function askPlayer(method = 'GET', order = '') {
    if (!token || Number(token.expiresAt) < Date.now() + minuteMs) token = await sdk.auth.refresh('spotify');
    const { ok, status, json } = await sdk.net.fetch(player + order, {
      method,
      headers: { authorization: `Bearer ${token.accessToken}` },
    });
    if (status === 401) token = undefined;
    if (!ok) throw Object.assign(new Error(`The player answered ${status}.`), { isRefusal: true });
    return /** @type {PlayerState} */ (json ?? {});
  }

  /** Looks what is on, and when to look again. Nobody dances for an empty chair. */
  async function look() {
    if (!isSignedIn || isAway) return;
    let pauseMs = lookEveryMs.silent;
    let isNew = false;
    try {
      const { item, is_playing = false, progress_ms = 0 } = await askPlayer();
      isNew = is_playing && item?.id !== song?.id && progress_ms < 2 * lookEveryMs.playing;
      if (item && is_playing)
        pauseMs = Math.min(item.duration_ms - progress_ms + momentMs, lookEveryMs.playing);
      song = item && { id: item.id, name: nameOf(item) };
      isPlaying = is_playing;
      if (!isPlaying) await named?.dismiss();
    } catch (error) {
      sdk.log.info('The player can’t be reached.', error);
      song = undefined;
      if (/** @type {{ code?: string }} */ (error).code === 'invalid_grant') {
        await signOut();
        return sdk.ui.bubble(t('signInAgain'));
      }
    }
    await sdk.schedule.once('look', pauseMs, look);
    await showPlayer();
    if (isNew && Date.now() >= roundEndsAt) celebrate();
  }

  /** @param {string} method @param {string} order */
  async function control(method, order) {
    try {
      await askPlayer(method, order);
      await sdk.schedule.once('look', momentMs, look);
    } catch (error) {
      sdk.log.info('The player did nothing.', error);
      const { isRefusal } = /** @type {{ isRefusal?: true }} */ (error);
      await sdk.ui.bubble(t(isRefusal ? 'refused' : 'offline'));
    }
  }

  // The pet

  /** In a focus round, nobody wants to see anything dance. */
  let roundEndsAt = 0;
  let isDancing = false;
  /**
   * Where others come first, it may still wait when the music ends.
   *
   * @type {import('@burrowly/plugin-sdk').PluginBubbleHandle | undefined}
   */
  let named;

  /** Nobody waits for it. */
  function celebrate() {
    if (isDancing) return;
    isDancing = true;
    dance()
      .then(async hasDanced => {
        if (!hasDanced || !song) return;
        await sdk.pet.react('celebrating', { showMessage: false });
        // It refuses some words, since others could read them over a shoulder.
        if (saysSongs) named = await sdk.ui.bubble({ markdown: `♪ ${song.name}`, priority: 'low' });
      })
      .catch(sdk.log.info)
      .finally(() => {
        isDancing = false;
      });
  }

  /** False: the pet stood still, since it is hidden, held, or has something to say. */
  async function dance() {
    const { position: home } = await sdk.pet.getState();
    let hasMoved = false;
    let awayBy = 0;
    for (const x of steps) {
      await sdk.pet.moveBy({ x, y: 0, durationMs: stepMs });
      await new Promise(resolve => setTimeout(resolve, stepMs + restMs));
      const { position, dragging } = await sdk.pet.getState();
      awayBy = Math.abs(position.x - home.x);
      if (dragging || awayBy > farthest) return false;
      hasMoved ||= awayBy > 0;
    }
    // Beside an edge of the screen, some steps are shorter than others.
    if (awayBy > 0) await sdk.pet.moveTo(home, { durationMs: stepMs });
    return hasMoved;
  }

  let shown = '';

  async function showPlayer() {
    const state = JSON.stringify([song?.name, isPlaying, isSignedIn, signingIn !== undefined]);
    if (state === shown) return;
    shown = state;
    await sdk.status.set(describe().slice(0, 120));

    /** @param {boolean} isOffered @param {import('@burrowly/plugin-sdk').PluginCommand} command @param {() => unknown} run */
    const offer = (isOffered, command, run) =>
      isOffered
        ? sdk.commands.register({ timeoutMs: minuteMs, ...command }, run)
        : sdk.commands.unregister(command.id);
    const [isOn, top] = [song !== undefined, /** @type {const} */ ('top')];
    await offer(
      isOn,
      { id: 'song', title: `♪ ${song?.name}`.slice(0, 80), placement: top, priority: 3 },
      celebrate,
    );
    await offer(isOn && isPlaying, { id: 'pause', title: '$t:pause', placement: top, priority: 2 }, () =>
      control('PUT', '/pause'),
    );
    await offer(isOn && !isPlaying, { id: 'play', title: '$t:play', placement: top, priority: 2 }, () =>
      control('PUT', '/play'),
    );
    await offer(isOn, { id: 'next', title: '$t:next', placement: top, priority: 1 }, () =>
      control('POST', '/next'),
    );
    await offer(isSignedIn, { id: 'signOut', title: '$t:signOut' }, signOut);
    await offer(!isSignedIn, { id: 'signIn', title: '$t:signIn' }, signIn);
  }

  function describe() {
    if (!clientId) return t('needsClient');
    if (signingIn) return t('waiting');
    if (!isSignedIn) return t('signedOut');
    return song ? `♪ ${song.name}` : t('silence');
  }

  sdk.bus.subscribe('focus-garden/round', round => {
    roundEndsAt = /** @type {{ endsAt: number }} */ (round).endsAt;
  });
  sdk.events.on('idle:enter', () => {
    isAway = true;
  });
  sdk.events.on('idle:exit', () => {
    isAway = false;
    return look();
  });
  sdk.events.on('online', look);
  await showPlayer();
  // Its user needn't wait for the network.
  await sdk.schedule.once('look', 1, look);
}

/**
 * As far as it matters here. Nothing is known of what plays while there is an advertisement.
 *
 * @typedef {object} PlayerState
 * @property {boolean} [is_playing]
 * @property {number} [progress_ms]
 * @property {{ id: string, name: string, duration_ms: number, artists: { name: string }[] }} [item]
 */

/**
 * Without what would change how the words look in a bubble.
 *
 * @param {NonNullable<PlayerState['item']>} item
 */
const nameOf = ({ name, artists: [artist] }) =>
  `${name}${artist ? ` – ${artist.name}` : ''}`.replace(/[*`\s]+/g, ' ').trim();
