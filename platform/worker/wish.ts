/** What a page asks of its worker: to see that nothing is missing, or to compare its code with the server's and answer whether any was damaged. */
export type Wish = 'keep' | 'mend';
