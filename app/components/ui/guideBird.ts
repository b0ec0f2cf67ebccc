/** The bird that leads through guides and sits where there is nothing yet. */
export const guideBirdImage = '/static/learn/guide-bird.png';
