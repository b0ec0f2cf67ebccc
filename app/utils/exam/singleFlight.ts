export interface SingleFlight<Argument, Result> {
  readonly pending: boolean;
  run(argument: Argument): Promise<Result>;
}

/** Runs a task once at a time: whoever asks meanwhile gets the answer to the question under way. */
export function createSingleFlight<Argument, Result>(
  task: (argument: Argument) => Promise<Result>,
): SingleFlight<Argument, Result> {
  let flight: Promise<Result> | null = null;
  const land = () => void (flight = null);
  return {
    get pending() {
      return flight !== null;
    },
    run(argument) {
      if (!flight) {
        flight = Promise.resolve(argument).then(task);
        flight.then(land, land);
      }
      return flight;
    },
  };
}
