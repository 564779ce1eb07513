// @ts-check

/** @returns {import('../..').Plugin} */
export default () => ({
  async start(sdk) {
    // `start` only registers the command; the function given with it runs whenever the command
    // does.
    await sdk.commands.register({ id: 'hello', title: 'Say hello' }, async () => {
      await sdk.pet.react('waving');
      await sdk.pet.speak('Hello, world!');
    });
  },
});
