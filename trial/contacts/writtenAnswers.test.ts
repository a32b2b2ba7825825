/*
 * Runs the writtenAnswers story through trySeeds on its own.
 */
import { trySeeds } from '../seeds.ts';
import { writtenAnswers } from './writtenAnswers.ts';

trySeeds('written answers', [writtenAnswers]);
