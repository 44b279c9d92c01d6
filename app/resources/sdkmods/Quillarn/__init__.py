"""Stands in for the spawning mod."""
