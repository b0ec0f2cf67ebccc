/*
 * Speaks the word or an example of the card on show, one sound at a time. Automatic and tapped
 * playback both end in `play`, which stops the sound before, builds a player for one URL and keeps
 * it on the round. That player asks back whether it is still wanted, so a change of card, page or
 * login makes it stale.
 */
import { markRaw } from 'vue';
import { platform } from '../../../../platform/current';
import { createResilientAudioPlayer, type ResilientAudioPlayer } from '../../../utils/audio/resilientAudioPlayer';
import { exampleAudioUrl, wordAudioUrl } from '../../../utils/audio/wordAudioUrl';
import type { WordExample } from '../../../utils/dictionary/wordExample';
import { haptics } from '../../../utils/haptics';
import { captureClassicLoadIdentity, type ClassicRound, isCurrentClassicLoad } from './round';

export const audioState = () => ({
  autoPlay: true,
  audioSpeed: 1,
  wordPlayer: null as ResilientAudioPlayer | null,
  /** What is heard now. */
  speaking: null as WordExample | 'word' | null,
});

export type SoundingRound = ClassicRound & ReturnType<typeof audioState>;

/** Once for each showing of a card. The keyboard stays on "下一词": whoever sees nothing hears from the screen reader which word has come. */
export function presentWord(round: SoundingRound): void {
  if (!round.pageVisible) return;
  if (round.wordData?.word) platform.ui.announce([{ text: round.wordData.word, lang: 'ja' }]);
  // Passed as a function, so that switching `autoPlay` off also ends the claim of a sound that was
  // already started. A tap passes none and does not depend on the setting.
  if (round.autoPlay) speakWord(round, () => round.autoPlay);
}

export function playWord(round: SoundingRound): void {
  haptics.light();
  speakWord(round);
}

function speakWord(round: SoundingRound, isWanted?: () => boolean): void {
  const { wordData: card } = round;
  // `kana` is empty when the learner has readings hidden; the written word then stands in for it.
  if (card?.word) play(round, 'word', wordAudioUrl(card, card.kana || card.word), round.audioSpeed, isWanted);
}

export function playExampleAudio(round: SoundingRound, example: WordExample): void {
  haptics.light();
  play(round, example, exampleAudioUrl(example.audio, example.segments.map(({ base }) => base).join('')), 1);
}

function play(
  round: SoundingRound,
  what: WordExample | 'word',
  url: string,
  rate: number,
  isWanted = () => true,
): void {
  // Comes before `killAudio`: where there is nothing to play, a sound that is being heard goes on.
  if (!url) return;
  killAudio(round);
  // By its entry: a card that was built anew from corrected content is still the same card.
  const cardNow = () => `${round.currentIndex}|${round.wordData?.entryId}`;
  const card = cardNow();
  const identity = captureClassicLoadIdentity(round);
  const player: ResilientAudioPlayer = createResilientAudioPlayer({
    rate,
    isCurrent: () =>
      round.wordPlayer === player &&
      round.pageVisible &&
      !round.sessionFinished &&
      isWanted() &&
      cardNow() === card &&
      isCurrentClassicLoad(round, identity),
    onContext: (context) => {
      // A player that was replaced may still report; it must not overwrite what its successor has
      // set.
      if (round.wordPlayer === player) round.speaking = context && what;
    },
    onFailure: () => platform.ui.toast({ title: '音频加载失败，请点击重试' }),
  });
  // Set before `play`, since `isCurrent` compares against it. Without `markRaw` a reactive round
  // would hand back a proxy, which is never identical to `player`.
  round.wordPlayer = markRaw(player);
  player.play(url);
}

export function killAudio(round: SoundingRound): void {
  const { wordPlayer } = round;
  // Cleared before `stop`, so that whatever the player calls while stopping finds itself no longer
  // current.
  round.wordPlayer = null;
  round.speaking = null;
  wordPlayer?.stop();
}
