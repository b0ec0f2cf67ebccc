/*
 * Speaks labels with a melody given from outside, which hts_engine itself cannot take.
 * Usage: intone VOICE LABELS RATE MELODY OUTPUT
 * MELODY holds a 32-bit float for each 5 ms: the logarithm of the pitch in Hz. Where the voice has no tone it is not used.
 */
#include <HTS_engine.h>
#include <stdio.h>
#include <stdlib.h>

#define PITCH_STREAM 1

static int fail(const char *message) {
  fprintf(stderr, "intone: %s\n", message);
  return 1;
}

int main(int argc, char **argv) {
  if (argc != 6) return fail("VOICE LABELS RATE MELODY OUTPUT expected");
  HTS_Engine engine;
  HTS_Engine_initialize(&engine);
  if (!HTS_Engine_load(&engine, &argv[1], 1)) return fail("the voice cannot be read");
  HTS_Engine_set_speed(&engine, atof(argv[3]));
  if (!HTS_Engine_generate_state_sequence_from_fn(&engine, argv[2]) || !HTS_Engine_generate_parameter_sequence(&engine))
    return fail("the labels cannot be spoken");

  FILE *melody = fopen(argv[4], "rb");
  if (melody == NULL) return fail("the melody cannot be read");
  HTS_PStream *pitch = &engine.pss.pstream[PITCH_STREAM];
  size_t voiced = 0;
  for (size_t frame = 0; frame < engine.pss.total_frame; frame++) {
    float value;
    if (fread(&value, sizeof value, 1, melody) != 1) return fail("the melody is too short");
    /* The stream keeps only the frames that have a tone. */
    if (pitch->msd_flag[frame]) pitch->par[voiced++][0] = value;
  }
  fclose(melody);

  if (!HTS_Engine_generate_sample_sequence(&engine)) return fail("nothing was said");
  FILE *output = fopen(argv[5], "wb");
  if (output == NULL) return fail("the sound cannot be written");
  HTS_Engine_save_riff(&engine, output);
  int failed = fclose(output);
  HTS_Engine_clear(&engine);
  return failed ? fail("the sound cannot be written") : 0;
}
