/** Rolls dice in the pet's menu. */

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({
  async start(sdk) {
    await sdk.commands.register({ id: 'roll', title: 'Roll the dice' }, async () => {
      // Read at each roll, so a changed number of dice counts from the next one.
      const { dice } = await sdk.config.get();
      // `Math.random()` stays below 1, so each die shows 1 to 6.
      const rolled = Array.from({ length: Number(dice) }, () => 1 + Math.floor(Math.random() * 6));
      const isLucky = rolled.every(eyes => eyes === 6);
      await sdk.pet.react(isLucky ? 'celebrating' : 'waving');
      await sdk.pet.speak(isLucky ? 'All sixes!' : `You rolled ${rolled.join(' and ')}`);
    });
  },
});
