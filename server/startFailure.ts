/** What keeps a server from starting, in words that say to whoever starts it what to do. */
export class StartFailure extends Error {}
